import { SAMPLES_PER_BLOCK } from './MinMaxPyramid'

/** Collects the lowest level of a pyramid while a sound goes by. */
export class MinMaxRecorder {
  private blocks: Float16Array
  private blockCount = 0
  private readonly samplesPerBlock: number
  /** Until the running block is full. */
  private samplesLeft: number
  private min = Number.POSITIVE_INFINITY
  private max = Number.NEGATIVE_INFINITY

  /** With `stretch` above 1, the pyramid is for the same sound at so much higher a rate. */
  constructor(expectedSamples: number, stretch = 1) {
    this.samplesPerBlock = SAMPLES_PER_BLOCK / stretch
    this.blocks = new Float16Array(2 * Math.ceil(expectedSamples / this.samplesPerBlock) + 2)
    this.samplesLeft = this.lengthOfBlock(0)
  }

  /** Takes interleaved samples of one or two channels, which all count. `scale` brings them to ±1. */
  add(samples: Float32Array | Int16Array, channels: number, scale: number): void {
    const frames = samples.length / channels
    for (let frame = 0; frame < frames; ) {
      const end = Math.min(frames, frame + this.samplesLeft)
      this.samplesLeft -= end - frame
      const [from, to] = [frame * channels, end * channels]
      if (samples instanceof Int16Array) this.widenByWhole(samples, from, to, scale)
      else this.widen(samples, from, to, scale)
      frame = end
      if (this.samplesLeft === 0) this.endBlock()
    }
  }

  finish(): Float16Array {
    if (this.min <= this.max) this.endBlock()
    return this.blocks.subarray(0, 2 * this.blockCount)
  }

  // The two loops run over every sample of a file: they touch only local variables.

  private widen(samples: Float32Array, from: number, to: number, scale: number): void {
    let low = Number.POSITIVE_INFINITY
    let high = Number.NEGATIVE_INFINITY
    for (let index = from; index < to; index++) {
      const sample = samples[index]
      if (sample < low) low = sample
      if (sample > high) high = sample
    }
    this.include(low * scale, high * scale)
  }

  /**
   * Most of the time that a recording needs to come in is spent here. In sound, a processor guesses wrongly which
   * way a comparison goes; this one takes two samples at a time without any, which is three times as fast.
   */
  private widenByWhole(samples: Int16Array, from: number, to: number, scale: number): void {
    let low = samples[from]
    let high = low
    for (let index = from + ((to - from) & 1); index < to; index += 2) {
      const one = samples[index]
      const other = samples[index + 1]
      // `x & (x >> 31)` is x where it is negative, else 0.
      const step = (other - one) & ((other - one) >> 31)
      const below = one + step - low
      const above = high - (other - step)
      low += below & (below >> 31)
      high -= above & (above >> 31)
    }
    this.include(low * scale, high * scale)
  }

  private include(low: number, high: number): void {
    if (low < this.min) this.min = low
    if (high > this.max) this.max = high
  }

  private endBlock(): void {
    if (2 * this.blockCount === this.blocks.length) {
      const longer = new Float16Array(2 * this.blocks.length)
      longer.set(this.blocks)
      this.blocks = longer
    }
    this.blocks[2 * this.blockCount] = this.min
    this.blocks[2 * this.blockCount + 1] = this.max
    this.blockCount++
    this.samplesLeft = this.lengthOfBlock(this.blockCount)
    this.min = Number.POSITIVE_INFINITY
    this.max = Number.NEGATIVE_INFINITY
  }

  private lengthOfBlock(block: number): number {
    return Math.round((block + 1) * this.samplesPerBlock) - Math.round(block * this.samplesPerBlock)
  }
}
