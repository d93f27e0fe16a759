import {
  ENDED_RUN,
  GAPS,
  PLAYED,
  PLAYING_RUN,
  type PlayerMemory,
  READ_PLACE,
  READY_RUN,
  REQUESTED_RUN,
  RING_FRAMES,
  RUN_LENGTH,
  RUN_PLACE,
  WRITTEN,
} from './PlayerMemory'

const FRAMES_PER_LEVEL = 1024

/** Plays what is in the ring. Runs on the audio thread: it never waits and makes no objects. */
export class RingReader {
  private readonly memory: PlayerMemory
  private run = 0
  private place = 0
  private played = 0
  private hasEnded = true
  private measured = 0
  private readonly squares = new Float64Array(2)
  private readonly peaks = new Float64Array(2)

  constructor(memory: PlayerMemory) {
    this.memory = memory
  }

  /** The outputs come in filled with zeros. */
  process(left: Float32Array, right: Float32Array): void {
    const { numbers } = this.memory
    const requested = Atomics.load(numbers, REQUESTED_RUN)
    if (requested !== this.run) {
      if (!this.hasEnded) this.playOut(left, right)
      else if (Atomics.load(numbers, READY_RUN) === requested && requested !== 0) this.begin(requested)
    }
    if (!this.hasEnded) this.play(left, right)
  }

  private begin(run: number): void {
    const { numbers } = this.memory
    this.run = run
    this.place = Atomics.load(numbers, RUN_PLACE)
    this.played = 0
    this.hasEnded = false
    Atomics.store(numbers, PLAYED, 0)
    Atomics.store(numbers, PLAYING_RUN, run)
  }

  /** A sound that stops in the middle of a wave clicks. */
  private playOut(left: Float32Array, right: Float32Array): void {
    this.copy(left, right, left.length)
    for (let index = 0; index < left.length; index++) {
      const gain = 1 - (index + 1) / left.length
      left[index] *= gain
      right[index] *= gain
    }
    this.stop()
  }

  private play(left: Float32Array, right: Float32Array): void {
    const { numbers } = this.memory
    const length = Atomics.load(numbers, RUN_LENGTH)
    const end = length < 0 ? this.played + left.length : Math.min(length, this.played + left.length)
    const count = Math.max(0, Math.min(end, Atomics.load(numbers, WRITTEN)) - this.played)
    this.copy(left, right, count)
    this.played += count
    if (length >= 0 && this.played >= length) {
      Atomics.store(numbers, ENDED_RUN, this.run)
      this.stop()
    } else if (count < left.length) Atomics.add(numbers, GAPS, 1)
    Atomics.store(numbers, PLAYED, this.played)
    Atomics.store(numbers, READ_PLACE, (this.place + this.played) % RING_FRAMES)
    if (!this.hasEnded) this.measure(left, right)
  }

  private stop(): void {
    this.hasEnded = true
    this.measured = 0
    this.squares.fill(0)
    this.peaks.fill(0)
    this.memory.levels.fill(0)
  }

  private copy(left: Float32Array, right: Float32Array, count: number): void {
    const { memory } = this
    const first = this.place + this.played
    for (let index = 0; index < count; index++) {
      const place = (first + index) % RING_FRAMES
      left[index] = memory.left[place]
      right[index] = memory.right[place]
    }
  }

  private measure(left: Float32Array, right: Float32Array): void {
    this.measureChannel(left, 0)
    this.measureChannel(right, 1)
    this.measured += left.length
    if (this.measured < FRAMES_PER_LEVEL) return
    const { levels } = this.memory
    for (let channel = 0; channel < 2; channel++) {
      levels[channel] = Math.sqrt(this.squares[channel] / this.measured)
      levels[2 + channel] = this.peaks[channel]
      this.squares[channel] = 0
      this.peaks[channel] = 0
    }
    this.measured = 0
  }

  private measureChannel(samples: Float32Array, channel: number): void {
    let squares = this.squares[channel]
    let peak = this.peaks[channel]
    for (let index = 0; index < samples.length; index++) {
      const sample = samples[index]
      squares += sample * sample
      if (sample > peak) peak = sample
      else if (-sample > peak) peak = -sample
    }
    this.squares[channel] = squares
    this.peaks[channel] = peak
  }
}
