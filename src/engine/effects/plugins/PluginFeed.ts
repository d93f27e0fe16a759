import { FADE_FRAMES } from '../../Channels'
import type { Step } from '../SoundBlock'
import { joinChannels } from './planarSamples'

/** The way to a running plug-in. Whatever is sent is answered, in order, until the line ends. */
export interface PluginLine {
  send(samples: Float32Array<ArrayBuffer>): void
  close(): void
}

export type OpenLine = (onAnswer: (samples: Float32Array) => void, onEnd: () => void) => PluginLine

/** A stretch of the sound on its way into the plug-in. */
interface Stretch {
  readonly start: number
  readonly length: number
}

interface Answer extends Stretch {
  readonly samples: Float32Array
}

/** One that hangs must not find minutes of old sound when it wakes up. */
const MOST_UNANSWERED = 16
/** Two seconds: a stream that starts beside another runs up over more than one. */
const ANSWERS_KEPT = 200
/** Of old sound over new, where one gives way to the other. */
const LARGEST_GAIN = 4

const overlap = (one: Stretch, other: Stretch) =>
  one.start < other.start + other.length && other.start < one.start + one.length

/**
 * What a plug-in hears, and what it has answered lately. It can follow only one stream of sound, and would be missed
 * while another starts beside it. So both share this: who is the first at a place sends it, and the other finds the
 * answer here.
 */
export class PluginFeed {
  hasEnded = false
  private readonly line: PluginLine
  private readonly unanswered: Stretch[] = []
  private readonly answers: Answer[] = []
  /** Of the streams that play through it: called when an answer has come, and at the end. */
  private readonly listeners = new Set<() => void>()
  private heardUntil = Number.NEGATIVE_INFINITY
  /** What it has heard last, for each channel. */
  private readonly ends: Float32Array[] = []

  constructor(openLine: OpenLine) {
    this.line = openLine(
      samples => this.receive(samples),
      () => this.end(),
    )
  }

  join(listener: () => void): void {
    this.listeners.add(listener)
  }

  /** The last one closes the line. */
  leave(listener: () => void): void {
    this.listeners.delete(listener)
    if (this.listeners.size > 0) return
    this.end()
    this.line.close()
  }

  /** Sends what the plug-in hasn't heard yet of the last `length` samples. They begin at `start`, behind older ones. */
  send(sound: Step, start: number, length: number): void {
    const known = Math.max(0, this.heardUntil - start)
    if (this.hasEnded || known >= length || this.unanswered.length >= MOST_UNANSWERED) return
    const first = sound[0].length - length + known
    const step = sound.map((samples, channel) => {
      const end = this.ends[channel] ?? new Float32Array(Math.min(FADE_FRAMES, length))
      this.ends[channel] = end
      const fresh = samples.slice(first)
      fadeFrom(end, samples.subarray(first - end.length, first), fresh)
      const count = Math.min(fresh.length, end.length)
      end.copyWithin(0, count).set(fresh.subarray(-count), end.length - count)
      return fresh
    })
    this.heardUntil = start + length
    this.unanswered.push({ start: start + known, length: length - known })
    this.line.send(joinChannels(step))
  }

  isAwaited(stretch: Stretch): boolean {
    return this.unanswered.some(other => overlap(stretch, other))
  }

  /** False when it isn't all there. */
  read(stretch: Stretch, step: Step): boolean {
    let missing = stretch.length
    for (const answer of this.answers) {
      if (!overlap(stretch, answer)) continue
      const from = Math.max(0, stretch.start - answer.start)
      const at = Math.max(0, answer.start - stretch.start)
      const count = Math.min(answer.length - from, stretch.length - at)
      for (const [channel, samples] of step.entries()) {
        const first = channel * answer.length + from
        samples.set(answer.samples.subarray(first, first + count), at)
      }
      missing -= count
    }
    return missing === 0
  }

  private receive(samples: Float32Array): void {
    const stretch = this.unanswered.shift()
    if (!stretch) return
    this.answers.push({ ...stretch, samples })
    if (this.answers.length > ANSWERS_KEPT) this.answers.shift()
    for (const listener of this.listeners) listener()
  }

  private end(): void {
    this.hasEnded = true
    this.unanswered.length = 0
    for (const listener of this.listeners) listener()
  }
}

/** Where another stream goes on, its sound begins at another level. `own` is what it had in place of `end`. */
function fadeFrom(end: Float32Array, own: Float32Array, samples: Float32Array): void {
  if (end.every((sample, index) => sample === own[index])) return
  const power = own.reduce((sum, sample) => sum + sample * sample, 0)
  const likeness = own.reduce((sum, sample, index) => sum + sample * end[index], 0)
  const gain = power > 0 ? Math.max(0, Math.min(LARGEST_GAIN, likeness / power)) : 1
  const jump = end[end.length - 1] - gain * own[own.length - 1]
  for (let index = 0; index < Math.min(end.length, samples.length); index++) {
    samples[index] += ((gain - 1) * samples[index] + jump) * (1 - (index + 1) / end.length)
  }
}
