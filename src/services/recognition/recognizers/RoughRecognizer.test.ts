import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { bytesOfReading, hasTestSpeech, readings } from '../../../engine/testing/testSpeech'
import { findRoughRecognizer } from '../../models/installedModels'
import { RoughRecognizer } from './RoughRecognizer'

// With one core all but the first stretch wait, and are heard in one run.
vi.mock('node:os', async original => ({ ...(await original<object>()), availableParallelism: () => 1 }))

test.runIf(hasTestSpeech)('stretches that are heard together each get their own text', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'rough-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  const recognizer = new RoughRecognizer(findRoughRecognizer()!, folder)
  const [youngMan, amiable] = [readings.youngMan, readings.amiable].map(
    reading => new Int16Array(new Uint8Array(bytesOfReading(reading)).buffer),
  )
  const heard = await Promise.all(
    [youngMan, amiable, new Int16Array(), youngMan].map(samples =>
      recognizer.recognize({ samples, language: 'en', followsPause: true, endsInPause: true }, {}),
    ),
  )
  const texts = heard.map(({ text }) => text)
  expect(texts).toEqual([
    expect.stringMatching(/^He was not/),
    expect.stringMatching(/^He might even/),
    '',
    texts[0],
  ])
})
