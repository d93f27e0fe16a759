import { Filter, type FilterShape, FLAT_Q } from '../effects/parts/Filter'
import { decibelsOfPower, levelOf, meanSquare } from '../effects/parts/levels'
import { Fft } from '../Fft'
import type { Seconds } from '../times'
import { randomFrom } from './random'

// What can be wrong with a recording, made on purpose, and the means to measure it.

export const decibelsOf = (sound: Float32Array) => decibelsOfPower(meanSquare(sound))
export const sumOf = (one: Float32Array, other: Float32Array) => one.map((sample, at) => sample + other[at])
export const differenceOf = (one: Float32Array, other: Float32Array) =>
  one.map((sample, at) => sample - other[at])

export function atDecibels(sound: Float32Array, decibels: number): Float32Array {
  const level = levelOf(decibels - decibelsOf(sound))
  return sound.map(sample => sample * level)
}

export function filtered(sound: Float32Array, sampleRate: number, ...shapes: FilterShape[]): Float32Array {
  const copy = sound.slice()
  const format = { sampleRate, stepLength: copy.length, channelCount: 1 }
  for (const shape of shapes) new Filter(format, shape).process([copy])
  return copy
}

export const steep = (type: 'highPass' | 'lowPass', frequency: number): FilterShape[] =>
  Array.from({ length: 3 }, () => ({ type, frequency, q: FLAT_Q }))

export function whiteNoise(length: number, seed = 1): Float32Array {
  const random = randomFrom(seed)
  return new Float32Array(length).map(() => random.next() - random.next())
}

export function pinkNoise(length: number, sampleRate: number): Float32Array {
  // Each shelf takes 6 dB off over two octaves.
  const shelves = [60, 240, 960, 3840, 15_360].map(
    (frequency): FilterShape => ({ type: 'highShelf', frequency, q: 0.5, decibels: -6 }),
  )
  return filtered(whiteNoise(length), sampleRate, { type: 'highPass', frequency: 20, q: FLAT_Q }, ...shelves)
}

export const tone = (length: number, sampleRate: number, frequency: number, level = 0.25) =>
  new Float32Array(length).map((_, at) => level * Math.sin((2 * Math.PI * frequency * at) / sampleRate))

export const hum = (length: number, sampleRate: number, mains: number) =>
  [1, 2, 3, 4, 5].map(harmonic => tone(length, sampleRate, mains * harmonic, 1 / harmonic)).reduce(sumOf)

/** A room whose sound takes `seconds` to sink by 60 dB, and is together half as strong as the direct one. */
export function inRoom(sound: Float32Array, sampleRate: number, seconds: Seconds): Float32Array {
  const size = 2 ** Math.ceil(Math.log2(sound.length + seconds * sampleRate))
  const echoes = whiteNoise(seconds * sampleRate, 2).map((sample, at) =>
    at < sampleRate / 100 ? 0 : sample * levelOf((-60 * at) / (seconds * sampleRate)),
  )
  const response = atDecibels(echoes, decibelsOfPower(0.5 / echoes.length)).with(0, 1)
  const fft = new Fft(size)
  const [[real, imaginary], [roomReal, roomImaginary]] = [sound, response].map(samples => {
    const parts = [new Float64Array(size), new Float64Array(size)]
    parts[0].set(samples)
    fft.transform(parts[0], parts[1])
    return parts
  })
  for (let bin = 0; bin < size; bin++) {
    const product = real[bin] * roomReal[bin] - imaginary[bin] * roomImaginary[bin]
    imaginary[bin] = real[bin] * roomImaginary[bin] + imaginary[bin] * roomReal[bin]
    real[bin] = product
  }
  fft.transform(imaginary, real)
  return sound.map((_, at) => real[at] / size)
}

/** The sound in pieces of 10 ms. */
export function stepsOf(sound: Float32Array, sampleRate: number): Float32Array[] {
  const length = sampleRate / 100
  return Array.from({ length: Math.floor(sound.length / length) }, (_, step) =>
    sound.subarray(step * length, (step + 1) * length),
  )
}

/** By how many decibels the chosen pieces of 10 ms have become louder. */
export function changeOf(
  before: Float32Array,
  after: Float32Array,
  sampleRate: number,
  isChosen: (step: number) => boolean = () => true,
): number {
  const [one, other] = [before, after].map(sound =>
    stepsOf(sound, sampleRate).reduce(
      (sum, samples, step) => sum + (isChosen(step) ? meanSquare(samples) : 0),
      0,
    ),
  )
  if (one === 0) throw new Error('Nothing was chosen.')
  return decibelsOfPower(other / one)
}
