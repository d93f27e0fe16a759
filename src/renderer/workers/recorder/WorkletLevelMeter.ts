const SLOT_COUNT = 100

export const createSharedSamples = (length: number): Float32Array =>
  new Float32Array(new SharedArrayBuffer(length * Float32Array.BYTES_PER_ELEMENT))

/** The levels of the latest blocks, in a ring. */
export class WorkletLevelMeter {
  readonly peaks = createSharedSamples(SLOT_COUNT).fill(Number.NaN)
  readonly meanSquares = createSharedSamples(SLOT_COUNT).fill(Number.NaN)
  private arrayIndex = 0

  processSamples(block: Float32Array): void {
    let peak = 0
    let sum = 0
    for (let index = 0; index < block.length; index++) {
      peak = Math.max(peak, Math.abs(block[index]))
      sum += block[index] * block[index]
    }
    this.peaks[this.arrayIndex] = peak
    this.meanSquares[this.arrayIndex] = sum / block.length
    this.arrayIndex = (this.arrayIndex + 1) % SLOT_COUNT
  }
}

export function readPeak(peaks: Float32Array): number {
  return peaks.reduce((highest, peak) => Math.max(highest, peak || 0), 0)
}

export function readRms(meanSquares: Float32Array): number {
  const filled = meanSquares.filter(value => !Number.isNaN(value))
  return filled.length === 0 ? 0 : Math.sqrt(filled.reduce((sum, value) => sum + value) / filled.length)
}
