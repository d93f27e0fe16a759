import { writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { asWav, bytesOfSilence, hasTestSpeech } from '../../engine/testing/testSpeech'
import { neverCanceled } from '../foundation/tasks/cancellation'
import { openWorkspace } from '../model/project/testing/openWorkspace'
import { withNormalizedProject } from './withNormalizedProject'

test.runIf(hasTestSpeech)(
  'long, quiet sound is made louder, but a peak between the measured excerpts doesn’t clip',
  async () => {
    const workspace = openWorkspace()
    onTestFinished(workspace.dispose)
    const tone = (level: number) =>
      Buffer.from(Int16Array.from({ length: 16_000 }, (_, i) => level * 2 ** 15 * Math.sin(i / 9)).buffer)
    const file = join(dirname(workspace.recordings), 'long.wav')
    writeFileSync(file, asWav(tone(0.01), bytesOfSilence(10), tone(0.25), bytesOfSilence(88)))
    const gain = await withNormalizedProject(
      file,
      48_000,
      neverCanceled,
      async project => project.volumeModel.getVolumeAtTime(0).right,
    )
    expect(gain).toBeCloseTo(4, 1)
  },
)
