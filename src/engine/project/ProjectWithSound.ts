/*
 * Reads and changes how loud a project is, and delivers its sound as samples, extremes and peaks.
 * An edit derives a new timeline from the current one and passes it to `change`; a range that
 * `spanFrom` finds nothing in leaves the project as it was. Each reading makes a `SoundReader`
 * from the timeline, the table of media sources and the sample rate of that moment. Sounds are
 * requested from the table for that same rate, so a new rate has to release them. Measuring
 * loudness waits for the media first, then reads through the same kind of reader.
 */
import type { VolumeKeyframe, VolumeLevels } from '../Fenra'
import type { MediaSound } from '../media/MediaLibrary'
import { measureGain } from './loudness'
import type { ProjectContent } from './ProjectState'
import { ProjectWithEffects } from './ProjectWithEffects'
import { SoundReader } from './SoundReader'
import type { SourceTable } from './SourceTable'
import { shiftVolume } from './shiftVolume'
import type { Timeline } from './Timeline'
import { keyframeTime, wholeTime } from './times'
import { levelsAt, setVolume } from './volumeLine'

/** Adds the media with their volume, and reads what is to be heard. */
export abstract class ProjectWithSound extends ProjectWithEffects {
  /** Media files by the numbers that clips hold. */
  readonly mediaSources: SourceTable
  /**
   * Samples per second. Every sample index taken or used here counts at this rate, while times
   * count in units of the edit rate.
   */
  protected sampleRate: number

  constructor(content: ProjectContent, sources: SourceTable, withPlugins: boolean) {
    const { editRate, sampleRate, timeline, metadata } = content
    super(editRate, { timeline, metadata }, withPlugins)
    this.sampleRate = sampleRate
    this.mediaSources = sources
  }

  /**
   * The table passed to the constructor is closed together with the project, after the base class
   * is done.
   */
  override dispose(): void {
    super.dispose()
    this.mediaSources.close()
  }

  getAudioSampleRate(): number {
    return this.sampleRate
  }

  /**
   * The table holds sounds requested for one rate, so they are released when it changes and
   * requested again by the next reading. Setting the same rate keeps them.
   */
  setAudioSampleRate(sampleRate: number): void {
    if (sampleRate === this.sampleRate) return
    this.sampleRate = sampleRate
    this.mediaSources.releaseSounds()
  }

  /**
   * A range without any media counts as ready, since `every` is true for an empty list.
   */
  isMediaReady(start = 0, end = this.duration): boolean {
    return this.openSounds(start, end).every(sound => sound.isReady)
  }

  /**
   * Waits for the sources found at the time of the call, not for media added later, and rejects as
   * soon as one of them does.
   */
  async whenMediaReady(start = 0, end = this.duration): Promise<void> {
    await Promise.all(this.openSounds(start, end).map(sound => sound.whenReady()))
  }

  volumeKeyframeTimes(): number[] {
    return this.timeline.volume.times()
  }

  /**
   * The result is a new object, so what a caller writes to it can't reach the levels that the line
   * holds.
   */
  getVolumeAtTime(time: number): VolumeLevels {
    return { ...levelsAt(this.timeline.volume, wholeTime(time)) }
  }

  addVolumeKeyframeAtTime(time: number, { left, right }: VolumeLevels): void {
    const whole = keyframeTime(time)
    // Both gains are checked before anything changes, so one bad channel leaves the line as it
    // was.
    const levels = { left: checkedGain(left), right: checkedGain(right) }
    this.changeVolume(this.timeline.volume.with(whole, levels))
  }

  modifyVolumeKeyframeAtTime(time: number, levels: VolumeLevels): void {
    this.addVolumeKeyframeAtTime(time, levels)
  }

  /** The keyframe at 0 stays: the line has to begin somewhere. */
  removeVolumeKeyframeAtTime(time: number): void {
    const whole = wholeTime(time)
    if (whole !== 0) this.changeVolume(this.timeline.volume.without(whole))
  }

  setVolumeInRange(start: number, duration: number, level: number): void {
    const span = this.spanFrom(start, duration)
    if (span) this.changeVolume(setVolume(this.timeline.volume, span.start, span.end, checkedGain(level)))
  }

  moveVolumeKeyframesInRangeByDecibelAndAdjustByBasis(
    decibels: number,
    start: number,
    duration: number,
    basis: readonly VolumeKeyframe[],
    minimumDecibels: number,
    maximumDecibels: number,
  ): void {
    const span = this.spanFrom(start, duration)
    if (!span) return
    if (!Number.isFinite(decibels)) throw new RangeError(`Not a change of volume: ${decibels}`)
    const limits = [minimumDecibels, maximumDecibels] as const
    this.changeVolume(shiftVolume(this.timeline.volume, span.start, span.end, decibels, basis, ...limits))
  }

  /**
   * Overwrites the normalization of the clips instead of multiplying it: setting 2 twice gives 2,
   * not 4.
   */
  setVolumeNormalizationInRange(start: number, duration: number, gain: number): void {
    const span = this.spanFrom(start, duration)
    if (span) this.change(normalized(this.timeline, span.start, span.end, checkedGain(gain)))
  }

  /**
   * Measures the range as if its clips had no normalization and the project a gain of 1, so an
   * earlier result doesn't distort the next. The volume line still counts. An empty range gives 1,
   * which changes nothing.
   */
  async calculateNormalizedVolumeForRange(
    start: number,
    duration: number,
    targetLevel: number,
  ): Promise<number> {
    const span = this.spanFrom(start, duration)
    if (!span) return 1
    // Taken before the wait, so edits made while media load don't enter the measurement. The
    // project itself keeps its own timeline.
    const timeline = { ...normalized(this.timeline, span.start, span.end, 1), gain: 1 }
    await this.whenMediaReady(span.start, span.end)
    const samples = { first: this.sampleAt(span.start), end: this.sampleAt(span.end) }
    return measureGain(this.reader(timeline), samples, this.sampleRate, targetLevel)
  }

  getGain(): number {
    return this.timeline.gain
  }

  setGain(gain: number): void {
    // NaN differs from every gain, so it gets past the comparison and is refused by `checkedGain`.
    if (gain !== this.timeline.gain) this.change({ ...this.timeline, gain: checkedGain(gain) })
  }

  getAudioSamples(startIndex: number, count: number): Float32Array {
    // A negative count gives an empty array; `Float32Array` would throw for it.
    const samples = new Float32Array(Math.max(0, count))
    this.reader().readSamples(startIndex, samples)
    return samples
  }

  /**
   * Reads the whole stretch as one segment. With a count of 0 or less nothing is read, and both
   * results stay 0.
   */
  getMinMax(startIndex: number, count: number): [minimum: number, maximum: number] {
    const [minima, maxima] = [new Float32Array(1), new Float32Array(1)]
    if (count > 0) this.reader().readMinMax(startIndex, count, count, minima, maxima)
    return [minima[0], maxima[0]]
  }

  getPeaks(
    count: number,
    startIndex: number,
    samplesPerPeak: number,
    stride: number,
    peaks: Float32Array,
  ): void {
    const minima = new Float32Array(count)
    // A view on the caller's array: the maxima are written there first and then turned into peaks
    // in place, so only the minima need memory of their own.
    const maxima = peaks.subarray(0, count)
    this.reader().readMinMax(startIndex, samplesPerPeak, stride, minima, maxima)
    // The peak is the larger distance from 0: a minimum of -0.75 and a maximum of 0.5 give 0.75.
    for (let index = 0; index < count; index++) maxima[index] = Math.max(maxima[index], -minima[index])
  }

  getMinMaxSegments(
    minima: Float32Array,
    maxima: Float32Array,
    samplesPerSegment: number,
    firstSegment: number,
    count: number,
  ): void {
    // Segments lie end to end, so length and stride are the same: segment 3 of 100 samples begins
    // at sample 300.
    const first = firstSegment * samplesPerSegment
    const [lowest, highest] = [minima.subarray(0, count), maxima.subarray(0, count)]
    this.reader().readMinMax(first, samplesPerSegment, samplesPerSegment, lowest, highest)
  }

  /**
   * Lists each source once, however many clips use it. Clips whose source is null have nothing to
   * open.
   */
  private openSounds(start: number, end: number): MediaSound[] {
    const sources = new Set<number>()
    this.timeline.sound.forEachBetween(start, end, ({ source }) => {
      if (source !== null) sources.add(source)
    })
    return Array.from(sources, source => this.mediaSources.sound(source, this.sampleRate))
  }

  private changeVolume(volume: Timeline['volume']): void {
    // Compares by identity: an edit that gives back the very same line makes no change.
    if (volume !== this.timeline.volume) this.change({ ...this.timeline, volume })
  }

  private reader(timeline = this.timeline): SoundReader {
    return new SoundReader(timeline, this.mediaSources, this.sampleRate, this.editRate)
  }

  private sampleAt(time: number): number {
    // Rounds down: at an edit rate of 1000 and 44100 samples a second, time 1 is sample 44. Spans
    // that meet at a time share that sample index, so they neither overlap nor leave a gap.
    return Math.floor((time * this.sampleRate) / this.editRate)
  }
}

function checkedGain(gain: number): number {
  // NaN fails both comparisons and is refused like negative and infinite gains. 0 is allowed.
  if (gain >= 0 && gain < Number.POSITIVE_INFINITY) return gain
  throw new RangeError(`Not a gain: ${gain}`)
}

function normalized(timeline: Timeline, start: number, end: number, normalization: number): Timeline {
  // Clips are copied, not written to, because other versions of the timeline can hold the same
  // ones.
  const sound = timeline.sound.changeBetween(start, end, clip => ({ ...clip, normalization }))
  return { ...timeline, sound }
}
