import { giveWay } from '../../giveWay'
import type { SoundReader } from './SoundReader'

/** Speech at this level, in dB below full scale, sounds as loud as on most podcasts. */
const USUAL_TARGET = -19
const HIGHEST_PEAK = 0.89
/** More would only lift the noise of the room. */
const HIGHEST_GAIN = 16
const BLOCK_SECONDS = 0.4
const SILENT_BLOCK = 10 ** (-70 / 10)
/** Pauses don't count: blocks this much quieter than the average are left out of it. */
const PAUSE_SHARE = 0.1
const SECONDS_AT_A_TIME = 1

/** Gives way after each piece, so that the page goes on while an hour is measured. Ends with the project. */
export async function measureGain(
  reader: SoundReader,
  { first, end }: { first: number; end: number },
  sampleRate: number,
  target: number,
): Promise<number> {
  const meter = new LoudnessMeter(sampleRate)
  const buffers = [0, 1].map(() => new Float32Array(sampleRate * SECONDS_AT_A_TIME))
  for (let position = first; position < end && !reader.isClosed; position += buffers[0].length) {
    if (position > first) await giveWay()
    const [left, right] = buffers.map(buffer => buffer.subarray(0, end - position))
    await reader.prepare(position, position + left.length)
    reader.readSamples(position, left, right)
    meter.add(left, right)
  }
  return meter.gainTo(target)
}

/** Finds the gain that brings sound to a level without letting its peaks clip. */
class LoudnessMeter {
  private readonly blockLength: number
  private readonly blockPowers: number[] = []
  private blockSum = 0
  private blockCount = 0
  private peak = 0

  constructor(sampleRate: number) {
    this.blockLength = Math.round(sampleRate * BLOCK_SECONDS)
  }

  /** The level is the mean power of the channels, and the peak that of the louder one: in a mix they could vanish. */
  add(left: Float32Array, right: Float32Array): void {
    for (let index = 0; index < left.length; index++) {
      const [one, other] = [left[index], right[index]]
      this.blockSum += (one * one + other * other) / 2
      this.peak = Math.max(this.peak, Math.abs(one), Math.abs(other))
      if (++this.blockCount === this.blockLength) this.endBlock()
    }
  }

  /** 1 for silence. `target` is in dB; 0 stands for the usual one. */
  gainTo(target: number): number {
    if (this.blockCount > 0) this.endBlock()
    const heard = this.blockPowers.filter(power => power > SILENT_BLOCK)
    const pause = average(heard) * PAUSE_SHARE
    const power = average(heard.filter(block => block > pause))
    if (power === 0) return 1
    const wanted = 10 ** ((target || USUAL_TARGET) / 20)
    return Math.min(wanted / Math.sqrt(power), HIGHEST_PEAK / this.peak, HIGHEST_GAIN)
  }

  private endBlock(): void {
    this.blockPowers.push(this.blockSum / this.blockCount)
    this.blockSum = 0
    this.blockCount = 0
  }
}

function average(values: readonly number[]): number {
  return values.length === 0 ? 0 : values.reduce((sum, value) => sum + value, 0) / values.length
}
