const MOST_GAIN = 20
const NEIGHBOURS = 4
const MASK_DECAY = 0.85
const MASKED_SHARE = 0.2

/** Rises slowly and falls fast, so it stays near the quietest level. */
const followFloor = (floor: number, value: number) =>
  value >= floor ? 0.995 * floor + 0.005 * value : 0.5 * floor + 0.5 * value

/**
 * Takes steady noise and echoes out of the energies of the bands, frame after frame. The model was trained on sound
 * that was treated with these very numbers; without it, words spread into the pauses.
 */
export class NoiseSubtraction {
  private readonly power: Float64Array
  private readonly noise: Float64Array
  private readonly floor: Float64Array
  private readonly peak: Float64Array
  private readonly gain: Float64Array

  constructor(firstFrame: Float64Array) {
    this.power = firstFrame.slice()
    this.noise = firstFrame.map(energy => energy / MOST_GAIN)
    this.floor = this.noise.slice()
    this.peak = new Float64Array(firstFrame.length)
    this.gain = new Float64Array(firstFrame.length)
  }

  applyTo(bands: Float64Array): void {
    const { power, noise, floor, peak, gain } = this
    for (let band = 0; band < bands.length; band++) {
      power[band] = 0.7 * power[band] + 0.3 * bands[band]
      noise[band] = followFloor(noise[band], power[band])
      const signal = Math.max(1, power[band] - noise[band])
      floor[band] = followFloor(floor[band], signal)
      peak[band] *= MASK_DECAY
      const unmasked = signal < MASK_DECAY * peak[band] ? MASKED_SHARE * peak[band] : signal
      peak[band] = Math.max(peak[band], signal)
      const wanted = Math.max(floor[band], unmasked) / power[band]
      gain[band] = Math.max(1 / MOST_GAIN, Math.min(MOST_GAIN, wanted))
    }
    for (let band = 0; band < bands.length; band++) {
      const first = Math.max(0, band - NEIGHBOURS)
      const last = Math.min(bands.length - 1, band + NEIGHBOURS)
      let sum = 0
      for (let other = first; other <= last; other++) sum += gain[other]
      bands[band] *= sum / (last - first + 1)
    }
  }
}
