/*
 * Fits the times and ranges that callers pass to the current timeline, has `rippleEdits` derive a
 * changed timeline, and hands that to the `EditedTimeline`. A range that comes to nothing changes
 * nothing, except in `replace`, where it becomes an insertion. Silence is built as an insertion
 * whose sound and pictures have the same length, and then takes the same path as any other.
 * Keeping and removing deletion points sets just those and leaves the rest of the timeline alone.
 */
import type { TimeRange } from '../../Fenra'
import type { EditLength, EditTime } from '../../times'
import type { EditedTimeline } from '../history/EditedTimeline'
import { Clips } from '../timeline/Clips'
import type { PictureClip } from '../timeline/Timeline'
import { wholeTime } from '../timeline/times'
import { keepAtPoint, type PointTest, removePoints } from './deletionPoints'
import * as ripple from './rippleEdits'

/** Deletes, inserts, replaces and restores. Takes any times, and fits them to the timeline for `rippleEdits`. */
export class RippleEditor {
  private readonly timeline: EditedTimeline

  constructor(timeline: EditedTimeline) {
    this.timeline = timeline
  }

  delete(start: EditTime, duration: EditLength): void {
    const span = this.timeline.spanFrom(start, duration)
    if (span) this.timeline.change(ripple.remove(this.timeline.current, span.start, span.end, false))
  }

  deleteLeavingPoint(start: EditTime, duration: EditLength): void {
    const span = this.timeline.spanFrom(start, duration)
    if (span) this.timeline.change(ripple.remove(this.timeline.current, span.start, span.end, true))
  }

  deleteAll(ranges: TimeRange[]): void {
    // All ranges are fitted to the timeline as it is before the deletion, so callers don't have to
    // allow for what earlier ranges take away. They go in a single change.
    const spans = ranges
      .map(({ start, duration }) => this.timeline.spanFrom(start, duration))
      .filter(span => span !== null)
    this.timeline.change(ripple.removeAll(this.timeline.current, spans))
  }

  /** Returns the inserted duration. */
  insert(time: EditTime, insertion: ripple.Insertion, movesBreaksAtTime: boolean): EditLength {
    const at = this.timeline.placeAt(time)
    this.timeline.change(ripple.insert(this.timeline.current, at, insertion, movesBreaksAtTime))
    return insertion.sound.duration
  }

  insertSilence(time: EditTime, duration: EditLength, movesBreaksAtTime: boolean, holdsFrame: boolean): void {
    const length = wholeTime(duration)
    if (length <= 0) return
    // The time is fitted here just to find the frame. `insert` fits it again and arrives at the
    // same place, since nothing has changed in between.
    const pictures = holdsFrame
      ? Clips.of(this.findHeldFrame(this.timeline.placeAt(time), movesBreaksAtTime), length)
      : ripple.noPicture(length)
    this.insert(time, { sound: ripple.silence(length), pictures }, movesBreaksAtTime)
  }

  /** At the end of a scene, the frame behind is the next one's. At 0, no scene ends. */
  private findHeldFrame(time: EditTime, movesBreaksAtTime: boolean): PictureClip {
    const { pictures, sections } = this.timeline.current
    return movesBreaksAtTime && time > 0 && sections.has(time)
      ? ripple.heldFrameBefore(pictures, time)
      : ripple.heldFrameAround(pictures, time)
  }

  /** Returns the inserted duration. */
  replace(start: EditTime, duration: EditLength, insertion: ripple.Insertion): EditLength {
    const span = this.timeline.spanFrom(start, duration)
    // With nothing to replace, the insertion goes in at `start`, and breaks at that time don't
    // move.
    if (!span) return this.insert(start, insertion, false)
    this.timeline.change(ripple.replace(this.timeline.current, span.start, span.end, insertion))
    return insertion.sound.duration
  }

  replaceWithSilence(start: EditTime, duration: EditLength, silenceDuration: EditLength): void {
    const length = wholeTime(silenceDuration)
    // A silence without length would insert nothing, so what remains is a plain deletion that
    // leaves no point.
    if (length <= 0) this.delete(start, duration)
    else this.replace(start, duration, { sound: ripple.silence(length), pictures: ripple.noPicture(length) })
  }

  keepAtPoint(start: EditTime, duration: EditLength): void {
    const span = this.timeline.spanFrom(start, duration)
    // Just the points change here; the sound in the span stays until another edit replaces it.
    if (span) this.timeline.set('deletionPoints', keepAtPoint(this.timeline.current, span.start, span.end))
  }

  pointTimes(isWanted: PointTest = () => true): number[] {
    // Several points can stand at one time; the set lists that time once.
    const times = new Set<number>()
    this.timeline.current.deletionPoints.forEach((time, point) => {
      if (isWanted(point)) times.add(time)
    })
    return [...times]
  }

  restorePoint(time: EditTime): void {
    this.timeline.change(ripple.restore(this.timeline.current, wholeTime(time)))
  }

  removePoints(start: EditTime, end: EditTime, isWanted?: PointTest): void {
    const { timeline } = this
    const { deletionPoints } = timeline.current
    const remaining = removePoints(
      deletionPoints,
      wholeTime(start),
      wholeTime(end),
      timeline.duration,
      isWanted,
    )
    // Removing can't add points, so an equal count means that none went, and no change is made.
    if (remaining.size < deletionPoints.size) this.timeline.set('deletionPoints', remaining)
  }
}
