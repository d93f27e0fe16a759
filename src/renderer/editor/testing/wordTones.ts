import type { Seconds } from '../../../engine/times'

/** Of which the middle holds the word's tone. */
export const secondsPerWord = 0.5
const [toneStart, toneEnd] = [0.1, 0.4]
const frameSeconds = 0.01

/** A word gets the next tone when it is first said. */
const vocabulary: string[] = []
const lowestPitch = 300
const pitchStep = 40

interface Tone {
  readonly word: string
  readonly start: Seconds
  readonly end: Seconds
}

/** As "Two" and "two," sound alike. */
export const withoutMarks = (word: string) => word.toLowerCase().replace(/[^\p{L}\p{N}]/gu, '')

/** Words between blanks, each as a tone of its own. */
export function sayInTones(text: string, sampleRate: number): Float32Array {
  const words = text.split(' ').map(withoutMarks)
  for (const word of words) if (!vocabulary.includes(word)) vocabulary.push(word)
  const samplesPerWord = secondsPerWord * sampleRate
  return Float32Array.from({ length: words.length * samplesPerWord }, (_, index) => {
    const time = (index % samplesPerWord) / sampleRate
    if (time < toneStart || time >= toneEnd) return 0
    const pitch = lowestPitch + pitchStep * vocabulary.indexOf(words[Math.floor(index / samplesPerWord)])
    return 0.5 * Math.sin(2 * Math.PI * pitch * (time - toneStart))
  })
}

/** Which words a sound holds, also when it was encoded, or made louder, in between. */
export function hearTones(samples: Float32Array, sampleRate: number): Tone[] {
  const frameLength = frameSeconds * sampleRate
  const peaks = Array.from({ length: Math.floor(samples.length / frameLength) }, (_, frame) =>
    samples
      .subarray(frame * frameLength, (frame + 1) * frameLength)
      .reduce((peak, sample) => Math.max(peak, Math.abs(sample)), 0),
  )
  const threshold = 0.2 * peaks.reduce((most, peak) => Math.max(most, peak), 0.01)
  const tones: Tone[] = []
  let first = 0
  for (let frame = 0; frame <= peaks.length; frame++) {
    if (peaks[frame] > threshold) continue
    if (frame - first > 2) {
      const sound = samples.subarray((first + 1) * frameLength, (frame - 1) * frameLength)
      tones.push({
        word: nameTone(sound, sampleRate),
        start: first * frameSeconds,
        end: frame * frameSeconds,
      })
    }
    first = frame + 1
  }
  return tones
}

function nameTone(sound: Float32Array, sampleRate: number): string {
  const crossings = sound.reduce(
    (count, sample, index) => count + Number(sample < 0 !== sound[index - 1] < 0),
    0,
  )
  const pitch = (crossings * sampleRate) / 2 / sound.length
  return vocabulary[Math.round((pitch - lowestPitch) / pitchStep)] ?? '?'
}
