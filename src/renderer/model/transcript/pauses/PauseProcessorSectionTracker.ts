import type { EditTime } from '../../../../engine/times'
import { findFirstIndex } from '../findFirstIndex'
import type { UpdatedSectionTime } from '../sections/SectionsModel'
import type { TranscriptItem } from '../TranscriptItem'

/** Without a new time the paragraph start is gone. */
export interface UpdatedParagraphTime {
  originalParagraphStartTime: EditTime
  newParagraphStartTime: EditTime | null
}

interface TrackedStart {
  original: EditTime
  current: EditTime
}

/**
 * Follows the starts of scenes and paragraphs while pauses are merged. A start moves with the item that begins
 * exactly there; the others stay where they are.
 */
export class PauseProcessorSectionTracker {
  private readonly sections: StartTimes
  private readonly paragraphs: StartTimes

  constructor(sectionTimes: readonly EditTime[], paragraphTimes: readonly EditTime[]) {
    this.sections = new StartTimes(sectionTimes)
    this.paragraphs = new StartTimes(paragraphTimes)
  }

  getUpdatedSectionTimes(): UpdatedSectionTime[] {
    return this.sections
      .report()
      .map(([original, current]) => ({ originalSectionStartTime: original, newSectionStartTime: current }))
  }

  getUpdatedParagraphTimes(): UpdatedParagraphTime[] {
    return this.paragraphs.report().map(([original, current]) => ({
      originalParagraphStartTime: original,
      newParagraphStartTime: current,
    }))
  }

  /** The latest section start at or before the item's start. */
  getSectionStart(item: TranscriptItem): EditTime | undefined {
    return this.sections.currentAt(item.start.editTime)
  }

  /** `newItem` stands before the current one and now begins what that one began. */
  replaceSingleWord(currentItem: TranscriptItem, newItem: TranscriptItem): void {
    this.updateWordStartTime(currentItem, newItem.start.editTime)
  }

  removeSingleWord(currentItem: TranscriptItem, nextItem: TranscriptItem | undefined): void {
    this.sections.passOn(currentItem.start.editTime, nextItem?.start.editTime)
    this.paragraphs.passOn(currentItem.start.editTime, nextItem?.start.editTime)
  }

  updateWordStartTime(currentItem: TranscriptItem, newStart: EditTime): void {
    this.sections.move(currentItem.start.editTime, newStart)
    this.paragraphs.move(currentItem.start.editTime, newStart)
  }
}

/** Start times of one kind, ascending and never two at one time: the model can't put a scene on another. */
class StartTimes {
  private readonly starts: TrackedStart[]
  private readonly removed: number[] = []

  constructor(times: readonly EditTime[]) {
    this.starts = times.map(time => ({ original: time, current: time }))
  }

  report(): [original: EditTime, current: EditTime | null][] {
    const kept = this.starts.map(({ original, current }): [EditTime, EditTime | null] => [original, current])
    const removed = this.removed.map((original): [number, number | null] => [original, null])
    return [...kept, ...removed].sort((a, b) => a[0] - b[0])
  }

  currentAt(time: EditTime): EditTime | undefined {
    return this.starts[this.countUpTo(time) - 1]?.current
  }

  /** An item that gets an earlier start keeps its scene: one that was there has lost all its words. */
  move(from: EditTime, to: EditTime): void {
    const start = from === to ? undefined : this.takeOut(from)
    if (!start) return
    this.remove(this.takeOut(to))
    this.putIn(start, to)
  }

  /** The item is gone and the next one begins its scene, unless that begins a scene itself: then none is left. */
  passOn(from: EditTime, to: EditTime | undefined): void {
    const start = from === to ? undefined : this.takeOut(from)
    if (!start) return
    if (to === undefined || this.currentAt(to) === to) this.remove(start)
    else this.putIn(start, to)
  }

  private takeOut(time: EditTime): TrackedStart | undefined {
    const index = this.countUpTo(time) - 1
    return this.starts[index]?.current === time ? this.starts.splice(index, 1)[0] : undefined
  }

  private putIn(start: TrackedStart, time: EditTime): void {
    this.starts.splice(this.countUpTo(time), 0, { ...start, current: time })
  }

  private remove(start: TrackedStart | undefined): void {
    if (start) this.removed.push(start.original)
  }

  private countUpTo(time: EditTime): number {
    return findFirstIndex(this.starts, ({ current }) => current > time)
  }
}
