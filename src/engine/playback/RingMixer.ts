import { EMPTY_PLAN, type MixPlan } from './MixPlan'
import {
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
import {
  type Channels,
  FADE_FRAMES,
  fadeEdges,
  type NeededSamples,
  type SampleSource,
  SoundMixer,
} from './SoundMixer'

/** One stretch of playback, in samples of the timeline. */
export interface Run {
  readonly id: number
  readonly first: number
  readonly rangeStart: number
  readonly rangeEnd: number
  /** Goes on at the range's start whenever it comes to its end. */
  readonly isLooped: boolean
}

/** Samples that may be there or still on their way. */
export interface FetchedSamples extends SampleSource {
  has(needed: NeededSamples): boolean
  /** Gets what is missing, without waiting for it. */
  fetch(needed: NeededSamples): void
}

const FRAMES_PER_STEP = 1024
const FRAMES_AHEAD = RING_FRAMES / 2
const FRAMES_BEFORE_START = 4096
/** The audio thread takes several blocks at once: nearer to it, a change would come too late or half. */
const UNTOUCHED_FRAMES = 2048
const SECONDS_FETCHED_AHEAD = 4

/**
 * Keeps the ring filled. After an edit it mixes again what isn't played yet, in place: the change is heard at once,
 * and while its sound is still being fetched, the old one goes on.
 */
export class RingMixer {
  private readonly memory: PlayerMemory
  private readonly samples: FetchedSamples
  private readonly mixer: SoundMixer
  private readonly mixed: Channels = {
    left: new Float32Array(FRAMES_PER_STEP),
    right: new Float32Array(FRAMES_PER_STEP),
  }
  private run: Run | null = null
  private place = 0
  /** How far the ring follows the current plan, in samples of the run. */
  private next = 0
  private written = 0
  /** Where the run ends. */
  private length = 0
  private isAfterEdit = false

  constructor(memory: PlayerMemory, samples: FetchedSamples) {
    this.memory = memory
    this.samples = samples
    this.mixer = new SoundMixer(EMPTY_PLAN, samples)
  }

  setPlan(plan: MixPlan): void {
    this.mixer.plan = plan
    if (!this.run) return
    this.next = Math.min(this.next, this.firstChangeable())
    this.isAfterEdit = true
    // When the timeline now ends before what can still be changed, the old sound needs room to fade out.
    this.setLength(Math.max(this.lengthOf(this.run), Math.min(this.length, this.next + FADE_FRAMES)))
    this.fill()
  }

  start(run: Run): void {
    this.run = run
    this.next = 0
    this.written = 0
    this.isAfterEdit = false
    const { numbers } = this.memory
    // The run before fades out only when the audio thread gets to it: its next samples must still be there.
    this.place = (Atomics.load(numbers, READ_PLACE) + UNTOUCHED_FRAMES) % RING_FRAMES
    Atomics.store(numbers, RUN_PLACE, this.place)
    Atomics.store(numbers, WRITTEN, 0)
    this.setLength(this.lengthOf(run))
    this.fill()
  }

  /** Call it every few milliseconds, and when samples have arrived. */
  fill(): void {
    const { numbers } = this.memory
    if (!this.run) return
    if (Atomics.load(numbers, REQUESTED_RUN) !== this.run.id) {
      this.run = null
      return
    }
    const end = Math.min(this.length, this.played() + FRAMES_AHEAD)
    while (this.next < end && this.mixStep(this.run, end));
    const isReady = this.written >= Math.min(this.length, FRAMES_BEFORE_START)
    if (isReady) Atomics.store(numbers, READY_RUN, this.run.id)
  }

  private mixStep(run: Run, end: number): boolean {
    // What is played already, or is about to be, can't be changed any more.
    if (this.next < this.written) {
      this.next = Math.min(this.written, Math.max(this.next, this.firstChangeable()))
    }
    const place = placeInRun(run, this.next)
    const untilEnd = run.isLooped ? run.rangeEnd - place : this.length - this.next
    const count = Math.min(FRAMES_PER_STEP, end - this.next, untilEnd)
    this.fetchAhead(run, place)
    if (!this.mixer.neededSamples(place, count).every(needed => this.samples.has(needed))) return false
    this.mixer.mix(place, count, this.mixed)
    const isFirstRound = place === run.first + this.next
    fadeEdges(this.mixed, 0, count, isFirstRound ? this.next : place - run.rangeStart, untilEnd)
    this.write(count)
    return true
  }

  private fetchAhead(run: Run, place: number): void {
    const ahead = SECONDS_FETCHED_AHEAD * this.mixer.plan.sampleRate
    const count = Math.min(ahead, run.rangeEnd - place)
    for (const needed of this.mixer.neededSamples(place, count)) this.samples.fetch(needed)
    if (!run.isLooped || count === ahead) return
    const rest = Math.min(ahead - count, run.rangeEnd - run.rangeStart)
    for (const needed of this.mixer.neededSamples(run.rangeStart, rest)) this.samples.fetch(needed)
  }

  private write(count: number): void {
    const { memory, mixed } = this
    const fadedFrames = this.isAfterEdit && this.next < this.written ? FADE_FRAMES : 0
    writeRing(memory.left, mixed.left, this.place + this.next, count, fadedFrames)
    writeRing(memory.right, mixed.right!, this.place + this.next, count, fadedFrames)
    this.isAfterEdit = false
    this.next += count
    if (this.next === this.length) this.silenceBehindEnd()
    if (this.next <= this.written) return
    this.written = this.next
    Atomics.store(memory.numbers, WRITTEN, this.written)
  }

  /** Who pauses right before the end lets the audio thread fade out over what lies behind it. */
  private silenceBehindEnd(): void {
    const silence = new Float32Array(FADE_FRAMES)
    writeRing(this.memory.left, silence, this.place + this.length, FADE_FRAMES, 0)
    writeRing(this.memory.right, silence, this.place + this.length, FADE_FRAMES, 0)
  }

  private played(): number {
    const { numbers } = this.memory
    return Atomics.load(numbers, PLAYING_RUN) === this.run?.id ? Atomics.load(numbers, PLAYED) : 0
  }

  private firstChangeable(): number {
    return this.played() + UNTOUCHED_FRAMES
  }

  /** A timeline that was cut shorter ends the run earlier. */
  private lengthOf({ isLooped, first, rangeEnd }: Run): number {
    if (isLooped) return Number.POSITIVE_INFINITY
    return Math.max(0, Math.min(rangeEnd, this.mixer.plan.frameCount) - first)
  }

  private setLength(length: number): void {
    this.length = length
    Atomics.store(this.memory.numbers, RUN_LENGTH, length === Number.POSITIVE_INFINITY ? -1 : length)
  }
}

/** Where on the timeline a run is after so many samples. */
export function placeInRun({ first, rangeStart, rangeEnd, isLooped }: Run, frames: number): number {
  const place = first + frames
  if (!isLooped || place < rangeEnd) return place
  return rangeStart + ((place - rangeEnd) % (rangeEnd - rangeStart))
}

function writeRing(
  ring: Float32Array,
  samples: Float32Array,
  first: number,
  count: number,
  fadedFrames: number,
): void {
  for (let index = 0; index < count; index++) {
    const place = (first + index) % RING_FRAMES
    const share = (index + 1) / fadedFrames
    ring[place] = index < fadedFrames ? ring[place] + (samples[index] - ring[place]) * share : samples[index]
  }
}
