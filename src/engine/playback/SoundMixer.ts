import {
  FIELDS_PER_PIECE,
  type MixPlan,
  PIECE_END,
  PIECE_FIRST,
  PIECE_GAIN,
  PIECE_GAIN_STEP,
  PIECE_SHIFT,
  PIECE_SOURCE,
} from './MixPlan'

/** Sound in one or two channels; without a right one, the left holds the mean of both. */
export interface Channels {
  readonly left: Float32Array
  readonly right: Float32Array | null
}

export interface SampleSource {
  /** Writes `count` samples of the plan's source, from `first` on, into the channels from `at` on. */
  read(source: number, first: number, count: number, output: Channels, at: number): void
}

export interface NeededSamples {
  readonly source: number
  readonly first: number
  readonly end: number
}

/** One step on the way from the clips to the output, such as an effect. It changes the samples in place. */
export interface SoundBlock {
  process(sound: Channels, at: number, count: number): void
}

/** Renders any stretch of a plan. The player and the exporter share it, so both sound the same. */
export class SoundMixer {
  plan: MixPlan
  private readonly samples: SampleSource
  private readonly blocks: readonly SoundBlock[]

  constructor(plan: MixPlan, samples: SampleSource, blocks: readonly SoundBlock[] = []) {
    this.plan = plan
    this.samples = samples
    this.blocks = blocks
  }

  mix(first: number, count: number, output: Channels, at = 0): void {
    const { pieces, outputGain } = this.plan
    const end = first + count
    let mixed = first
    for (let piece = this.pieceAfter(first); piece < pieces.length; piece += FIELDS_PER_PIECE) {
      const from = Math.max(first, pieces[piece + PIECE_FIRST])
      if (from >= end) break
      const to = Math.min(end, pieces[piece + PIECE_END])
      if (from >= to) continue
      silence(output, at + mixed - first, from - mixed)
      const place = at + from - first
      this.samples.read(
        pieces[piece + PIECE_SOURCE],
        from + pieces[piece + PIECE_SHIFT],
        to - from,
        output,
        place,
      )
      const step = pieces[piece + PIECE_GAIN_STEP]
      const gain = pieces[piece + PIECE_GAIN] + step * (from - pieces[piece + PIECE_FIRST])
      amplify(output, place, to - from, gain, step)
      mixed = to
    }
    silence(output, at + mixed - first, end - mixed)
    for (const block of this.blocks) block.process(output, at, count)
    amplify(output, at, count, outputGain, 0)
  }

  /** Which samples of the sources a stretch is made from. */
  neededSamples(first: number, count: number): NeededSamples[] {
    const { pieces } = this.plan
    const needed: NeededSamples[] = []
    for (let piece = this.pieceAfter(first); piece < pieces.length; piece += FIELDS_PER_PIECE) {
      const from = Math.max(first, pieces[piece + PIECE_FIRST])
      const to = Math.min(first + count, pieces[piece + PIECE_END])
      if (pieces[piece + PIECE_FIRST] >= first + count) break
      const shift = pieces[piece + PIECE_SHIFT]
      needed.push({ source: pieces[piece + PIECE_SOURCE], first: from + shift, end: to + shift })
    }
    return needed
  }

  /** The first piece that ends after the sample. */
  private pieceAfter(frame: number): number {
    const { pieces } = this.plan
    let low = 0
    let high = pieces.length / FIELDS_PER_PIECE
    while (low < high) {
      const middle = (low + high) >> 1
      if (pieces[middle * FIELDS_PER_PIECE + PIECE_END] <= frame) low = middle + 1
      else high = middle
    }
    return low * FIELDS_PER_PIECE
  }
}

function silence({ left, right }: Channels, at: number, count: number): void {
  if (count <= 0) return
  left.fill(0, at, at + count)
  right?.fill(0, at, at + count)
}

function amplify({ left, right }: Channels, at: number, count: number, gain: number, step: number): void {
  if (gain === 1 && step === 0) return
  amplifyChannel(left, at, count, gain, step)
  if (right) amplifyChannel(right, at, count, gain, step)
}

function amplifyChannel(samples: Float32Array, at: number, count: number, gain: number, step: number): void {
  // Counted from the start: a sum of steps would drift, and sound would depend on the size of the blocks.
  for (let index = 0; index < count; index++) samples[at + index] *= gain + step * index
}
