/*
 * Holds one excerpt of the timeline, which `copy` replaces and `paste` inserts as often as wanted.
 */
import type { EditLength, EditTime } from '../../times'
import type { EditedTimeline } from '../history/EditedTimeline'
import { copyExcerpt, type Excerpt } from '../timeline/Excerpt'
import * as ripple from './rippleEdits'

/** Copies and pastes within one project. Undo doesn't take back what was copied. */
export class TimelineClipboard {
  private readonly timeline: EditedTimeline
  /**
   * Null until something is copied, and `paste` does nothing until then.
   */
  private copied: Excerpt | null = null

  constructor(timeline: EditedTimeline) {
    this.timeline = timeline
  }

  get content(): Excerpt | null {
    return this.copied
  }

  copy(start: EditTime, duration: EditLength): void {
    const span = this.timeline.spanFrom(start, duration)
    // An empty range keeps the earlier copy instead of clearing it.
    if (span) this.copied = copyExcerpt(this.timeline.current, span.start, span.end)
  }

  paste(time: EditTime): void {
    const { timeline, copied } = this
    if (copied) timeline.change(ripple.paste(timeline.current, timeline.placeAt(time), copied))
  }
}
