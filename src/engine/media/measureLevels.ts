import { giveWay } from '../giveWay'
import { type HeardSamples, readHeard } from './HeardSamples'

/** A stretch of a timeline's samples. */
export interface MeasuredRange {
  readonly first: number
  readonly end: number
  /** Each block gets a level of its own. */
  readonly blockLength: number
}

/** The level is the mean power of the channels, and the peak that of the louder one: in a mix they could vanish. */
export interface Levels {
  /** Of one block after the other; the last one can be shorter. */
  readonly powers: readonly number[]
  readonly peak: number
}

const SAMPLES_AT_A_TIME = 2 ** 14

/** Gives way after each piece: whoever holds the sound has others to answer, the player among them. */
export async function measureLevels(
  heard: readonly HeardSamples[],
  { first, end, blockLength }: MeasuredRange,
): Promise<Levels> {
  const meter = new LevelMeter(blockLength)
  const buffers = [0, 1].map(() => new Float32Array(Math.min(SAMPLES_AT_A_TIME, end - first)))
  for (let position = first; position < end; position += SAMPLES_AT_A_TIME) {
    const [left, right] = buffers.map(buffer => buffer.subarray(0, end - position))
    readHeard(heard, position, left, right)
    meter.add(left, right)
    await giveWay()
  }
  return meter.finish()
}

class LevelMeter {
  private readonly blockLength: number
  private readonly powers: number[] = []
  private blockSum = 0
  private blockCount = 0
  private peak = 0

  constructor(blockLength: number) {
    this.blockLength = blockLength
  }

  add(left: Float32Array, right: Float32Array): void {
    for (let from = 0; from < left.length; ) {
      const to = Math.min(left.length, from + this.blockLength - this.blockCount)
      this.addToBlock(left, right, from, to)
      if (this.blockCount === this.blockLength) this.endBlock()
      from = to
    }
  }

  finish(): Levels {
    if (this.blockCount > 0) this.endBlock()
    return { powers: this.powers, peak: this.peak }
  }

  /** This runs over every sample of an hour: the loop touches only local variables. */
  private addToBlock(left: Float32Array, right: Float32Array, from: number, to: number): void {
    let { blockSum, peak } = this
    for (let index = from; index < to; index++) {
      const one = left[index]
      const other = right[index]
      blockSum += (one * one + other * other) / 2
      peak = Math.max(peak, Math.abs(one), Math.abs(other))
    }
    this.blockSum = blockSum
    this.peak = peak
    this.blockCount += to - from
  }

  private endBlock(): void {
    this.powers.push(this.blockSum / this.blockCount)
    this.blockSum = 0
    this.blockCount = 0
  }
}
