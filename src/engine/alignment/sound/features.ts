import { CEPSTRUM_LENGTH, computeCepstra, SAMPLES_PER_FRAME } from './cepstra'
import { SPEECH_RATE, type SpeechExcerpt, samplesOf } from './SpeechSound'

/** A frame's cepstrum, its speed and its acceleration. The model judges each on its own. */
export const STREAMS = 3

/** Frames that are further below the loud ones are taken for pauses. */
const LOUDNESS_RANGE_OF_SPEECH = 45

/** What the model is given of each whole frame of the excerpt's span. */
export function computeFeatures(excerpt: SpeechExcerpt): Float32Array[] {
  const samplesBefore = Math.round((excerpt.start - excerpt.offset) * SPEECH_RATE)
  const cepstra = computeCepstra(excerpt.samples.subarray(samplesBefore % SAMPLES_PER_FRAME))
  const firstFrame = Math.floor(samplesBefore / SAMPLES_PER_FRAME)
  const frameCount = Math.floor(samplesOf(excerpt).length / SAMPLES_PER_FRAME)
  if (frameCount === 0) return []
  const mean = findMeanOfSpeech(cepstra)

  return Array.from({ length: frameCount }, (_, frame) => {
    const at = (distance: number) =>
      cepstra[Math.max(0, Math.min(cepstra.length - 1, firstFrame + frame + distance))]
    const features = new Float32Array(STREAMS * CEPSTRUM_LENGTH)
    for (let i = 0; i < CEPSTRUM_LENGTH; i++) {
      features[i] = at(0)[i] - mean[i]
      features[CEPSTRUM_LENGTH + i] = at(2)[i] - at(-2)[i]
      features[2 * CEPSTRUM_LENGTH + i] = at(3)[i] - at(-1)[i] - (at(1)[i] - at(-3)[i])
    }
    return features
  })
}

/** It stands for the microphone and the level. Pauses are left out, or it would depend on how long they are. */
function findMeanOfSpeech(cepstra: readonly Float32Array[]): Float64Array {
  const loudness = Float32Array.from(cepstra, cepstrum => cepstrum[0]).sort()
  const quietest = loudness[Math.floor(0.95 * loudness.length)] - LOUDNESS_RANGE_OF_SPEECH
  const speech = cepstra.filter(cepstrum => cepstrum[0] > quietest)
  const mean = new Float64Array(CEPSTRUM_LENGTH)
  for (const cepstrum of speech) {
    for (let i = 0; i < CEPSTRUM_LENGTH; i++) mean[i] += cepstrum[i] / speech.length
  }
  return mean
}
