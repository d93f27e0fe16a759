import { SAMPLES_PER_BLOCK } from './MinMaxPyramid'

/** Collects the lowest level of a pyramid while a sound goes by. */
export class MinMaxRecorder {
  private blocks: Float16Array
  private blockCount = 0
  private samplesInBlock = 0
  private min = Number.POSITIVE_INFINITY
  private max = Number.NEGATIVE_INFINITY

  constructor(expectedSamples: number) {
    this.blocks = new Float16Array(2 * Math.ceil(expectedSamples / SAMPLES_PER_BLOCK) + 2)
  }

  /** Takes interleaved samples of one or two channels, which count as their mean. `scale` brings them to ±1. */
  add(samples: Float32Array | Int16Array, channels: number, scale: number): void {
    const frames = samples.length / channels
    for (let frame = 0; frame < frames; ) {
      const end = Math.min(frames, frame + SAMPLES_PER_BLOCK - this.samplesInBlock)
      this.samplesInBlock += end - frame
      if (samples instanceof Int16Array) this.widenByWhole(samples, channels, frame, end, scale / channels)
      else this.widen(samples, channels, frame, end, scale / channels)
      frame = end
      if (this.samplesInBlock === SAMPLES_PER_BLOCK) this.endBlock()
    }
  }

  finish(): Float16Array {
    if (this.samplesInBlock > 0) this.endBlock()
    return this.blocks.subarray(0, 2 * this.blockCount)
  }

  // The two loops run over every sample of a file: they touch only local variables.

  private widen(samples: Float32Array, channels: number, from: number, to: number, scale: number): void {
    let low = Number.POSITIVE_INFINITY
    let high = Number.NEGATIVE_INFINITY
    for (let frame = from; frame < to; frame++) {
      const sample = channels === 1 ? samples[frame] : samples[2 * frame] + samples[2 * frame + 1]
      if (sample < low) low = sample
      if (sample > high) high = sample
    }
    this.include(low * scale, high * scale)
  }

  /**
   * Most of the time that a recording needs to come in is spent here. In sound, a processor guesses wrongly which
   * way a comparison goes; this one takes two samples at a time without any, which is three times as fast.
   */
  private widenByWhole(samples: Int16Array, channels: number, from: number, to: number, scale: number): void {
    const sampleAt = (frame: number) =>
      channels === 1 ? samples[frame] : samples[2 * frame] + samples[2 * frame + 1]
    let low = sampleAt(from)
    let high = low
    for (let frame = from + ((to - from) & 1); frame < to; frame += 2) {
      const one = sampleAt(frame)
      const other = sampleAt(frame + 1)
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
    this.samplesInBlock = 0
    this.min = Number.POSITIVE_INFINITY
    this.max = Number.NEGATIVE_INFINITY
  }
}
