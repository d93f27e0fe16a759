import type { VolumeKeyframe, VolumeLevels } from '../../Fenra'
import type { EditLength, EditTime } from '../../times'
import type { EditedTimeline } from '../history/EditedTimeline'
import type { Keyframes } from '../timeline/Keyframes'
import { keyframeTime, wholeTime } from '../timeline/times'
import { shiftVolume } from './shiftVolume'
import { levelsAt, setVolume } from './volumeLine'
import { withNormalization } from './withNormalization'

/** The three gains that sound passes through: its own normalisation, the volume line, and the output gain. */
export class Volume {
  private readonly timeline: EditedTimeline

  constructor(timeline: EditedTimeline) {
    this.timeline = timeline
  }

  keyframeTimes(): EditTime[] {
    return this.line.times()
  }

  levelsAt(time: EditTime): VolumeLevels {
    return { ...levelsAt(this.line, wholeTime(time)) }
  }

  setKeyframe(time: EditTime, { left, right }: VolumeLevels): void {
    const whole = keyframeTime(time)
    const levels = { left: checkedGain(left), right: checkedGain(right) }
    this.timeline.set('volume', this.line.with(whole, levels))
  }

  /** The keyframe at 0 stays: the line has to begin somewhere. */
  removeKeyframe(time: EditTime): void {
    const whole = wholeTime(time)
    if (whole !== 0) this.timeline.set('volume', this.line.without(whole))
  }

  setLevel(start: EditTime, duration: EditLength, level: number): void {
    const span = this.timeline.spanFrom(start, duration)
    if (span) this.timeline.set('volume', setVolume(this.line, span.start, span.end, checkedGain(level)))
  }

  shift(
    decibels: number,
    start: EditTime,
    duration: EditLength,
    basis: readonly VolumeKeyframe[],
    minimumDecibels: number,
    maximumDecibels: number,
  ): void {
    const span = this.timeline.spanFrom(start, duration)
    if (!span) return
    if (!Number.isFinite(decibels)) throw new RangeError(`Not a change of volume: ${decibels}`)
    const limits = [minimumDecibels, maximumDecibels] as const
    this.timeline.set('volume', shiftVolume(this.line, span.start, span.end, decibels, basis, ...limits))
  }

  setNormalization(start: EditTime, duration: EditLength, gain: number): void {
    const span = this.timeline.spanFrom(start, duration)
    if (span) this.timeline.change(withNormalization(this.timeline.current, span, checkedGain(gain)))
  }

  get outputGain(): number {
    return this.timeline.current.gain
  }

  setOutputGain(gain: number): void {
    if (gain !== this.outputGain) this.timeline.set('gain', checkedGain(gain))
  }

  private get line(): Keyframes<VolumeLevels> {
    return this.timeline.current.volume
  }
}

function checkedGain(gain: number): number {
  if (gain >= 0 && gain < Number.POSITIVE_INFINITY) return gain
  throw new RangeError(`Not a gain: ${gain}`)
}
