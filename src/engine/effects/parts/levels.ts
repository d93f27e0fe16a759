import type { Step } from '../SoundBlock'

/** A mean square below the noise of any recording: a gap, or a word that was silenced. */
export const SILENT_POWER = 1e-11
/** Effects that raise the level of their own accord stop short of full scale. */
export const CEILING = 0.98

export const levelOf = (decibels: number) => 10 ** (decibels / 20)

export const decibelsOfPower = (power: number) => 10 * Math.log10(power + 1e-20)

export const clamp = (value: number, lowest: number, highest: number) =>
  Math.min(highest, Math.max(lowest, value))

export function meanSquare(samples: Float32Array): number {
  let sum = 0
  for (let index = 0; index < samples.length; index++) sum += samples[index] * samples[index]
  return sum / samples.length
}

export function peakOf(step: Step): number {
  let peak = 0
  for (const samples of step) {
    for (let index = 0; index < samples.length; index++) {
      const size = Math.abs(samples[index])
      if (size > peak) peak = size
    }
  }
  return peak
}

export function isSame(one: Float32Array, other: Float32Array): boolean {
  for (let index = 0; index < one.length; index++) if (one[index] !== other[index]) return false
  return true
}
