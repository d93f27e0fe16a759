import type { EditTime } from '../../../engine/times'
import {
  type CancelToken,
  raceWithCancellationToken,
  throwIfCanceled,
} from '../../foundation/tasks/cancellation'
import { sleep } from '../../foundation/tasks/scheduling'
import type { VerboloProject } from '../../model/project/VerboloProject'

const SECONDS_AT_ONCE = 10

/** With its volume, but without effects and output gain: those are applied to the video's sound in turn. */
export async function readSceneSound(
  { audioModel, sampleRate, editRate }: VerboloProject,
  start: EditTime,
  end: EditTime,
  token: CancelToken,
): Promise<Float32Array> {
  // What isn't decoded yet reads as silence.
  await raceWithCancellationToken(audioModel.csProject.whenMediaReady(start, end), () => {}, token)
  const [first, behind] = [start, end].map(time => Math.floor((time * sampleRate) / editRate))
  const samples = new Float32Array(behind - first)
  const step = SECONDS_AT_ONCE * sampleRate
  for (let done = 0; done < samples.length; done += step) {
    samples.set(audioModel.getAudioSamples(first + done, Math.min(step, samples.length - done)), done)
    // Reading holds up the page, and with it the button that cancels.
    await sleep(0)
    throwIfCanceled(token)
  }
  return samples
}
