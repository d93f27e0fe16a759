import type { MinMax } from '../media/MediaLibrary'
import { MinMaxPyramid } from '../media/MinMaxPyramid'
import { readExtremes } from '../media/readExtremes'
import { bytePaths, type MediaTransport, SAMPLES_PER_FETCH } from './MediaTransport'
import type { SampleBlocks } from './SampleBlocks'

/** Keeps an answer under 16 MB. */
const MOST_BLOCKS_PER_REQUEST = 64

/**
 * A sound in the page, shared by all projects that use it. Its pyramid comes over once and stays; samples are asked
 * for when they are read, which makes the page wait some milliseconds, and are then kept for a while.
 */
export class PageSound {
  isReady = false
  readonly whenReady: Promise<void>
  /** The sound's number at the host, which fetches its samples also for the player. */
  readonly number: Promise<number>
  private readonly transport: MediaTransport
  private readonly blocks: SampleBlocks
  /** Null until the samples can be read. */
  private readable: number | null = null
  private pyramid = new MinMaxPyramid(new Float16Array(0))

  constructor(
    path: string,
    sampleRate: number,
    transport: MediaTransport,
    blocks: SampleBlocks,
    log: (message: string) => void,
  ) {
    this.transport = transport
    this.blocks = blocks
    this.number = transport.ask('openSound', path, sampleRate)
    this.whenReady = this.load()
      .catch(error => log(`The sound of ${path} can't be read and is silent: ${error}`))
      .finally(() => {
        this.isReady = true
      })
  }

  read(first: number, output: Float32Array): void {
    if (this.readable === null) {
      output.fill(0)
      return
    }
    let at = Math.min(output.length, Math.max(0, -first))
    output.fill(0, 0, at)
    const lastBlock = Math.floor((first + output.length - 1) / SAMPLES_PER_FETCH)
    while (at < output.length) {
      const block = Math.floor((first + at) / SAMPLES_PER_FETCH)
      const from = first + at - block * SAMPLES_PER_FETCH
      const samples = this.block(this.readable, block, lastBlock)
      const found = samples.subarray(from, from + output.length - at)
      output.set(found, at)
      at += found.length
    }
  }

  readMinMax(first: number, end: number, result: MinMax): void {
    readExtremes(this, this.pyramid, first, end, result)
  }

  close(): void {
    this.readable = null
    this.number.then(
      number => {
        this.blocks.removeSound(number)
        return this.transport.ask('closeSound', number)
      },
      () => {},
    )
  }

  private async load(): Promise<void> {
    const number = await this.number
    const answer = await fetch(this.transport.address + bytePaths.extremes(number))
    if (!answer.ok) throw new Error(`The media host answered ${answer.status}.`)
    this.pyramid = new MinMaxPyramid(new Float16Array(await answer.arrayBuffer()))
    this.readable = number
  }

  private block(sound: number, block: number, lastWanted: number): Float32Array {
    const known = this.blocks.get(sound, block)
    if (known) return known
    let end = block + 1
    while (end <= lastWanted && end - block < MOST_BLOCKS_PER_REQUEST && !this.blocks.get(sound, end)) end++
    const count = (end - block) * SAMPLES_PER_FETCH
    const samples = this.transport.askNow('readSamples', sound, block * SAMPLES_PER_FETCH, count)
    this.blocks.add(sound, block, samples)
    return samples.subarray(0, SAMPLES_PER_FETCH)
  }
}
