import type { KeyframeTrack, TextKeyframe, TrackReading } from '../../Fenra'
import type { EditTime } from '../../times'
import type { EditedTimeline } from '../history/EditedTimeline'
import type { Keyframes } from '../timeline/Keyframes'
import { keyframeTime, wholeTime } from '../timeline/times'
import type { TextTrackName } from './textTracks'

interface Reading extends TrackReading {
  readonly keyframes: Keyframes<string>
}

/** One of a project's three tracks as the application sees it. */
export class TextTrack implements KeyframeTrack {
  private readonly timeline: EditedTimeline
  private readonly name: TextTrackName

  constructor(timeline: EditedTimeline, name: TextTrackName) {
    this.timeline = timeline
    this.name = name
  }

  addKeyframeAtTime(time: EditTime, value: string): void {
    this.timeline.set(this.name, this.read().with(keyframeTime(time), value))
  }

  addKeyframes(keyframes: readonly TextKeyframe[]): void {
    const times = keyframes.map(({ time }) => keyframeTime(time))
    const values = keyframes.map(({ value }) => value)
    this.timeline.set(this.name, this.read().withAll(times, values))
  }

  modifyKeyframeAtTime(time: EditTime, value: string): void {
    this.addKeyframeAtTime(time, value)
  }

  removeKeyframeAtTime(time: EditTime): void {
    this.timeline.set(this.name, this.read().without(wholeTime(time)))
  }

  hasKeyframeAtTime(time: EditTime): boolean {
    return this.read().has(wholeTime(time))
  }

  allData(): TextKeyframe[] {
    return listKeyframes(this.read())
  }

  readChanges(since?: TrackReading): TrackReading {
    const keyframes = this.read()
    const shared = since ? keyframes.countShared((since as Reading).keyframes) : [0, 0]
    const [sameAtStart, sameAtEnd] = shared.map(count => Math.max(0, count - 1))
    const changed = listKeyframes(keyframes.slice(sameAtStart, keyframes.size - sameAtStart - sameAtEnd))
    const reading: Reading = { sameAtStart, changed, sameAtEnd, keyframes }
    return reading
  }

  keyframeTimes(): EditTime[] {
    return this.read().times()
  }

  currentKeyframeTime(time: EditTime): EditTime | null {
    return this.timeAt(this.read().indexInForceAt(wholeTime(time)))
  }

  nextKeyframeTime(time: EditTime): EditTime | null {
    return this.timeAt(this.read().indexInForceAt(wholeTime(time)) + 1)
  }

  valueAtTime(time: EditTime): string {
    return this.read().valueInForceAt(wholeTime(time)) ?? ''
  }

  numKeyframes(): number {
    return this.read().size
  }

  private read(): Keyframes<string> {
    return this.timeline.current[this.name]
  }

  private timeAt(index: number): EditTime | null {
    const keyframes = this.read()
    return index < 0 || index >= keyframes.size ? null : keyframes.timeAt(index)
  }
}

function listKeyframes(keyframes: Keyframes<string>): TextKeyframe[] {
  const list: TextKeyframe[] = []
  keyframes.forEach((time, value) => {
    list.push({ time, value })
  })
  return list
}
