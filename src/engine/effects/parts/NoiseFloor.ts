import { STEPS_PER_SECOND } from '../SoundBlock'

/** A floor rises slowly while a sentence may last. After that, it is the noise itself that has become louder. */
const RISES = Float64Array.from({ length: 5 * STEPS_PER_SECOND }, (_, age) => {
  const decibelsPerSecond = 0.5 + (age / STEPS_PER_SECOND) ** 3 / 5
  return 10 ** (decibelsPerSecond / STEPS_PER_SECOND / 10)
})
const SMOOTHING = 0.15
/** The first steps of a sound are still fading in, and too few for a mean. */
const STEPS_UNTIL_TRUSTED = 8
const LOWEST_POWER = 1e-20

/** The power that each of several bands sinks to between words. It lies a little below the mean of the noise. */
export class NoiseFloor {
  /** 0 until something has been heard. */
  readonly powers: Float64Array
  private readonly smoothed: Float64Array
  /** Steps since each band was at its floor. */
  private readonly ages: Uint16Array
  private stepsSinceSilence = 0

  constructor(bandCount: number) {
    this.powers = new Float64Array(bandCount)
    this.smoothed = new Float64Array(bandCount)
    this.ages = new Uint16Array(bandCount)
  }

  hear(heard: ArrayLike<number>, isSilent: boolean): void {
    const { powers, smoothed, ages } = this
    this.stepsSinceSilence = isSilent ? 0 : this.stepsSinceSilence + 1
    if (isSilent) return
    const isTrusted = this.stepsSinceSilence >= STEPS_UNTIL_TRUSTED
    const smoothing = isTrusted ? SMOOTHING : 1 / Math.max(1, this.stepsSinceSilence - 2)
    for (let band = 0; band < powers.length; band++) {
      smoothed[band] += smoothing * (heard[band] + LOWEST_POWER - smoothed[band])
      if (!isTrusted) continue
      const risen = powers[band] * RISES[ages[band]]
      const isAtFloor = risen === 0 || smoothed[band] < risen
      powers[band] = isAtFloor ? smoothed[band] : risen
      ages[band] = isAtFloor ? 0 : Math.min(RISES.length - 1, ages[band] + 1)
    }
  }
}
