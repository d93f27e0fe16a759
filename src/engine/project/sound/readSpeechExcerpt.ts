import { SPEECH_RATE, type SpeechExcerpt } from '../../alignment/sound/SpeechSound'
import { Resampler } from '../../effects/parts/Resampler'
import { encodePcm } from '../../export/pcm'
import type { Seconds } from '../../times'
import type { SoundReader } from './SoundReader'

/** From this much sound before the span, one hears better what is in it. */
const SECONDS_BEFORE = 0.5
const STEPS_A_SECOND = 100
/** Of the resampler: what it leaves of the highest sounds doesn't matter here. */
const REACH = 8

/** Reads some of a project's sound as speech is recognised. */
export async function readSpeechExcerpt(
  reader: SoundReader,
  sampleRate: number,
  start: Seconds,
  end: Seconds,
): Promise<SpeechExcerpt> {
  const offset = Math.max(0, start - SECONDS_BEFORE)
  const stepCount = Math.ceil((end - offset) * STEPS_A_SECOND)
  // Where a rate can't be divided by the steps, nobody hears the difference.
  const inputLength = Math.round(sampleRate / STEPS_A_SECOND)
  const outputLength = SPEECH_RATE / STEPS_A_SECOND
  const first = Math.round(offset * sampleRate)
  const sound = new Float32Array(stepCount * inputLength)
  await reader.prepare(first, first + sound.length)
  reader.readSamples(first, sound)

  const delay = REACH * Math.max(1, inputLength / outputLength)
  const resampler = new Resampler(inputLength, outputLength, delay, REACH)
  const left = new Float32Array(stepCount * outputLength)
  for (let step = 0; step < stepCount; step++)
    resampler.process(
      sound.subarray(step * inputLength, (step + 1) * inputLength),
      left.subarray(step * outputLength, (step + 1) * outputLength),
    )
  const samples = new Int16Array(left.length)
  encodePcm({ left, right: null }, left.length, 16, samples.buffer)
  return { start, end, samples, offset }
}
