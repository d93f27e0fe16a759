import type { Seconds } from '../../times'

/** Speech is recognised and aligned as one channel of 16-bit samples at this rate. */
export const SPEECH_RATE = 16_000
/** Speech is told from all else in steps of 32 ms. */
export const SAMPLES_PER_STEP = 512

/** From the start of the sound. */
export interface Span {
  readonly start: Seconds
  readonly end: Seconds
}

/** A span of speech with the sound around it, from which the aligner learns the voice and the room. */
export interface SpeechExcerpt extends Span {
  readonly samples: Int16Array
  /** The time of the first sample. */
  readonly offset: Seconds
}

/** A single word alone would be taken for the whole of a voice. */
const ENOUGH_SECONDS = 10
/** The most that an excerpt holds on either side of its span. */
export const SURROUNDING_SECONDS = ENOUGH_SECONDS / 2

const toSamples = (seconds: Seconds) => Math.round(seconds * SPEECH_RATE)

/** The samples of the span alone. */
export const samplesOf = ({ samples, offset, start, end }: SpeechExcerpt) =>
  samples.subarray(toSamples(start - offset), toSamples(end - offset))

/** The latest part of a sound that arrives block by block. */
export class SpeechSound {
  private readonly blocks: Int16Array[] = []
  private first = 0
  private length = 0

  /** How much has arrived. */
  get end(): Seconds {
    return this.length / SPEECH_RATE
  }

  append(block: Int16Array): void {
    this.blocks.push(block)
    this.length += block.length
  }

  /** No span that starts earlier will be asked for. */
  forgetBefore(time: Seconds): void {
    const needed = toSamples(time - SURROUNDING_SECONDS)
    while (this.blocks.length && this.first + this.blocks[0].length <= needed) {
      this.first += this.blocks.shift()!.length
    }
  }

  /** With as much around it as there is by now. */
  excerpt({ start, end }: Span): SpeechExcerpt {
    const around = Math.max(0, ENOUGH_SECONDS - (end - start)) / 2
    const from = Math.max(this.first, toSamples(start - around))
    const count = Math.max(0, Math.min(this.length, toSamples(end + around)) - from)
    return { start, end, samples: this.read(from, count), offset: from / SPEECH_RATE }
  }

  /** A copy. Both numbers count samples. */
  read(from: number, count: number): Int16Array {
    const samples = new Int16Array(count)
    let position = this.first - from
    for (const block of this.blocks) {
      if (position >= samples.length) break
      samples.set(block.subarray(Math.max(0, -position), samples.length - position), Math.max(0, position))
      position += block.length
    }
    return samples
  }
}
