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
  /** Only fades out under what follows: where the source has ended before, nobody misses it. */
  readonly isTail: boolean
}

/** One step on the way from the clips to the output, such as an effect. It changes the samples in place. */
export interface SoundBlock {
  process(sound: Channels, at: number, count: number): void
}

/** Long enough to keep an edge from clicking, short enough to go unnoticed. */
export const FADE_FRAMES = 256
const INAUDIBLE_STEP = 0.001

/** Renders any stretch of a plan. The player and the exporter share it, so both sound the same. */
export class SoundMixer {
  plan: MixPlan
  private readonly samples: SampleSource
  private readonly blocks: readonly SoundBlock[]
  private readonly tail: Channels = {
    left: new Float32Array(FADE_FRAMES),
    right: new Float32Array(FADE_FRAMES),
  }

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
      this.smoothEdges(piece, from, to, output, place)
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
      needed.push({
        source: pieces[piece + PIECE_SOURCE],
        first: from + shift,
        end: to + shift,
        isTail: false,
      })
      const tail = this.tailUnder(piece, from, to)
      if (tail) needed.push(tail)
    }
    return needed
  }

  /**
   * A wave that breaks off clicks. Beside silence it fades; where two pieces meet that don't belong together, the first
   * one goes on for a moment and fades out under the second.
   */
  private smoothEdges(piece: number, from: number, to: number, output: Channels, at: number): void {
    const { pieces } = this.plan
    const start = pieces[piece + PIECE_FIRST]
    const end = pieces[piece + PIECE_END]
    const next = piece + FIELDS_PER_PIECE
    const untilSilence = pieces[next + PIECE_FIRST] === end ? Number.POSITIVE_INFINITY : end - from
    const sinceSilence = this.touchesPrevious(piece) ? Number.POSITIVE_INFINITY : from - start
    fadeEdges(output, at, to - from, sinceSilence, untilSilence)

    const under = this.tailUnder(piece, from, to)
    if (!under) return
    const count = under.end - under.first
    const length = this.joinLength(piece)
    const share = (from - start + 0.5) / length
    const gain = this.endGain(piece - FIELDS_PER_PIECE)
    const tail = { left: this.tail.left, right: output.right && this.tail.right }
    this.samples.read(under.source, under.first, count, tail, 0)
    amplify(output, at, count, share, 1 / length)
    amplify(tail, 0, count, gain * (1 - share), -gain / length)
    add(tail.left, output.left, at, count)
    if (tail.right) add(tail.right, output.right!, at, count)
  }

  /** What is heard of the previous piece between two samples of this one. */
  private tailUnder(piece: number, from: number, to: number): NeededSamples | null {
    const { pieces } = this.plan
    const end = Math.min(to, pieces[piece + PIECE_FIRST] + this.joinLength(piece))
    if (from >= end || !this.touchesPrevious(piece) || this.continuesPrevious(piece)) return null
    const previous = piece - FIELDS_PER_PIECE
    const shift = pieces[previous + PIECE_SHIFT]
    return { source: pieces[previous + PIECE_SOURCE], first: from + shift, end: end + shift, isTail: true }
  }

  private joinLength(piece: number): number {
    const { pieces } = this.plan
    return Math.min(FADE_FRAMES, pieces[piece + PIECE_END] - pieces[piece + PIECE_FIRST])
  }

  private touchesPrevious(piece: number): boolean {
    const { pieces } = this.plan
    return piece > 0 && pieces[piece - FIELDS_PER_PIECE + PIECE_END] === pieces[piece + PIECE_FIRST]
  }

  private continuesPrevious(piece: number): boolean {
    const { pieces } = this.plan
    const previous = piece - FIELDS_PER_PIECE
    return (
      pieces[previous + PIECE_SOURCE] === pieces[piece + PIECE_SOURCE] &&
      pieces[previous + PIECE_SHIFT] === pieces[piece + PIECE_SHIFT] &&
      Math.abs(this.endGain(previous) - pieces[piece + PIECE_GAIN]) < INAUDIBLE_STEP
    )
  }

  private endGain(piece: number): number {
    const { pieces } = this.plan
    const length = pieces[piece + PIECE_END] - pieces[piece + PIECE_FIRST]
    return pieces[piece + PIECE_GAIN] + length * pieces[piece + PIECE_GAIN_STEP]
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

/** Fades what lies near the start or the end of a stretch. */
export function fadeEdges(
  sound: Channels,
  at: number,
  count: number,
  framesSinceStart: number,
  framesUntilEnd: number,
): void {
  const step = 1 / FADE_FRAMES
  const risen = Math.min(count, FADE_FRAMES - framesSinceStart)
  if (risen > 0) amplify(sound, at, risen, (framesSinceStart + 0.5) * step, step)
  const high = Math.max(0, framesUntilEnd - FADE_FRAMES)
  if (high < count) amplify(sound, at + high, count - high, (framesUntilEnd - high - 0.5) * step, -step)
}

function add(samples: Float32Array, output: Float32Array, at: number, count: number): void {
  for (let index = 0; index < count; index++) output[at + index] += samples[index]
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
