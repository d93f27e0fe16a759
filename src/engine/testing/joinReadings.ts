import { SPEECH_RATE } from '../alignment/sound/SpeechSound'
import { Resampler } from '../effects/parts/Resampler'
import { bytesOfReading, readings } from './testSpeech'

/** All readings in a row, 17 s with their pauses, at a project's rate. */
export function joinReadings(sampleRate: number): Float32Array {
  const bytes = Buffer.concat(Object.values(readings).map(bytesOfReading))
  const [from, to] = [SPEECH_RATE / 100, sampleRate / 100]
  const resampler = new Resampler(from, to, 32)
  const steps = Math.floor(bytes.length / 2 / from)
  const speech = new Float32Array(steps * to)
  for (let step = 0; step < steps; step++) {
    const recorded = new Float32Array(from).map((_, at) => bytes.readInt16LE(2 * (step * from + at)) / 32_768)
    resampler.process(recorded, speech.subarray(step * to, (step + 1) * to))
  }
  return speech
}
