import type { EditTime, Seconds } from '../../../engine/times'
import { minimumWordDurationInSeconds } from '../../foundation/constants'
import { fastFilter, fastFind } from '../../foundation/values/lists'
import { findFirstIndex } from './findFirstIndex'
import { markSilences, type SilencedRange } from './pauses/silences'
import { splitAtTimes } from './splitAtTimes'
import {
  type FillerMode,
  type SavedTranscriptItem,
  TranscriptItem,
  type TranscriptItemProperties,
} from './TranscriptItem'
import { findMatchingItemGroups, flattenWords } from './text/findText'
import * as suggestedEdits from './text/suggestedEdits'
import { VerboloTime } from './VerboloTime'

/** A cut this close to an item's edge leaves the item whole. */
export const GROUP_AWARE_SPLIT_EPSILON = 0.01

/** One object, so that views see that "nothing" didn't change. */
export const EMPTY_TRANSCRIPT_ITEMS: readonly TranscriptItem[] = []

type Items = readonly TranscriptItem[]

/**
 * The ordered words of a project. Edits return new transcripts, which share the items that didn't change.
 * Searches and edits count in seconds unless their name ends in EditTime.
 */
export class Transcript {
  readonly items: Items
  private characterCount: number | undefined

  /** Cleaning changes the given list: pass a fresh one. */
  constructor(items?: TranscriptItem[], clean?: boolean)
  constructor(items: Items, clean: false)
  constructor(items: Items = [], clean = true) {
    this.items = Transcript.markHesitationsCommas(
      clean ? Transcript.cleanInput(items as TranscriptItem[]) : items,
    )
  }

  static fromSavedItems(savedItems: readonly SavedTranscriptItem[], editRate: number): Transcript {
    const merged: SavedTranscriptItem[] = []
    for (const saved of savedItems) {
      const previous = merged.at(-1)
      if (saved.groupId && previous?.groupId === saved.groupId) previous.end = saved.end ?? 0
      else merged.push({ ...saved })
    }
    return new Transcript(merged.map(saved => TranscriptItem.fromSavedItem(saved, editRate)))
  }

  static fromWordList(records: readonly TranscriptItemProperties[]): Transcript {
    return new Transcript(TranscriptItem.mapItems(records))
  }

  /** Sorted, without overlaps, each item long enough to be seen. */
  static cleanInput(items: TranscriptItem[]): TranscriptItem[] {
    items.sort((a, b) => a.start.editTime - b.start.editTime)
    let previousEnd = 0
    for (const [i, item] of items.entries()) {
      const { editRate } = item.start
      const start =
        item.start.userTime < previousEnd ? VerboloTime.fromUserTime(previousEnd, editRate) : item.start
      const isTooShort = item.end.userTime - start.userTime < minimumWordDurationInSeconds
      const end = isTooShort
        ? VerboloTime.fromUserTime(start.userTime + minimumWordDurationInSeconds, editRate)
        : item.end
      if (start !== item.start || end !== item.end) items[i] = item.modifiedCopy({ start, end })
      previousEnd = end.userTime
    }
    return items
  }

  /** Gives back the very same list when nothing changes. */
  static markHesitationsCommas(items: Items): Items {
    let marked: TranscriptItem[] | undefined
    for (let i = 1; i < items.length; i++) {
      const item = items[i]
      if (!(marked ?? items)[i - 1].isHesitation || item.text !== ',' || item.isHesitation) continue
      marked ??= [...items]
      marked[i] = item.markedAsHesitation()
    }
    return marked ?? items
  }

  // --- What it holds

  static first(items: Items): TranscriptItem | undefined {
    return items[0]
  }

  static last(items: Items): TranscriptItem | undefined {
    return items[items.length - 1]
  }

  static start(items: Items): Seconds {
    return Transcript.first(items)?.start.userTime ?? 0
  }

  static end(items: Items): Seconds {
    return Transcript.last(items)?.end.userTime ?? 0
  }

  get length(): number {
    return this.items.length
  }

  get isEmpty(): boolean {
    return this.items.length === 0
  }

  get first(): TranscriptItem | undefined {
    return Transcript.first(this.items)
  }

  get last(): TranscriptItem | undefined {
    return Transcript.last(this.items)
  }

  get start(): Seconds {
    return Transcript.start(this.items)
  }

  get end(): Seconds {
    return Transcript.end(this.items)
  }

  /** Of the displayed texts. Counted once: it is asked for after every change of the project, even of its volume. */
  get displayedCharacterCount(): number {
    this.characterCount ??= this.items.reduce((count, item) => count + item.displayText.length, 0)
    return this.characterCount
  }

  toSaveableItems(): SavedTranscriptItem[] {
    return this.items.map(item => item.toSaveableItem())
  }

  static simplifiedFormForDebugging(items: Items) {
    return items.map(({ start, end, displayText }) => ({
      start: start.userTime,
      end: end.userTime,
      text: displayText,
    }))
  }

  // --- Finding items

  static findWordById(items: Items, id: string): TranscriptItem | undefined {
    return fastFind(items, item => item.id === id)
  }

  findWordById(id: string): TranscriptItem | undefined {
    return Transcript.findWordById(this.items, id)
  }

  /** The items inside the range; with `expand` also those that reach into it. */
  static findWords(start: Seconds, end: Seconds, expand: boolean, items: Items): TranscriptItem[] {
    return expand
      ? fastFilter(items, item => item.end.userTime > start && item.start.userTime < end)
      : fastFilter(items, item => item.start.userTime >= start && item.end.userTime <= end)
  }

  static findWordsEditTime(start: EditTime, end: EditTime, expand: boolean, items: Items): TranscriptItem[] {
    return expand
      ? fastFilter(items, item => item.end.editTime > start && item.start.editTime < end)
      : fastFilter(items, item => item.start.editTime >= start && item.end.editTime <= end)
  }

  findWords(start: Seconds, end: Seconds, expand = false): TranscriptItem[] {
    const first = expand ? 0 : findFirstIndex(this.items, item => item.start.userTime >= start)
    const behind = findFirstIndex(this.items, item => item.start.userTime > end, first)
    return Transcript.findWords(start, end, expand, this.items.slice(first, behind))
  }

  findWordsEditTime(start: EditTime, end: EditTime, expand = false): TranscriptItem[] {
    return Transcript.findWordsEditTime(start, end, expand, this.findWordsTouchingEditTime(start, end))
  }

  /** Also those that only end at the start, or start at the end. */
  findWordsTouchingEditTime(start: EditTime, end: EditTime): TranscriptItem[] {
    // Every edit and every change of the selection asks this, so it doesn't walk the hours before and behind.
    const first = findFirstIndex(this.items, item => item.end.editTime >= start)
    const behind = findFirstIndex(this.items, item => item.start.editTime > end, first)
    return this.items.slice(first, behind)
  }

  /** From the transcript's end on, its last item. */
  findWordAtTime(seconds: Seconds, items: Items = this.items): TranscriptItem | undefined {
    const isPastEnd = !!this.last && this.last.end.userTime <= seconds
    return fastFind(items, item => item.contains(seconds)) ?? (isPastEnd ? this.last : undefined)
  }

  findWordAtEditTime(editTime: EditTime, items: Items = this.items): TranscriptItem | undefined {
    const isPastEnd = !!this.last && this.last.end.editTime <= editTime
    return fastFind(items, item => item.containsEditTime(editTime)) ?? (isPastEnd ? this.last : undefined)
  }

  findWordStartingAfter(seconds: Seconds): TranscriptItem | undefined {
    return fastFind(this.items, item => item.start.userTime >= seconds)
  }

  findWordEndingAfter(seconds: Seconds): TranscriptItem | undefined {
    return fastFind(this.items, item => item.end.userTime >= seconds)
  }

  findWordStartingBefore(seconds: Seconds): TranscriptItem | undefined {
    return this.items.findLast(item => item.start.userTime < seconds)
  }

  findWordEndingBefore(seconds: Seconds): TranscriptItem | undefined {
    return this.items.findLast(item => item.end.userTime <= seconds)
  }

  findWordStartingAfterEditTime(editTime: EditTime): TranscriptItem | undefined {
    return this.items[findFirstIndex(this.items, item => item.start.editTime >= editTime)]
  }

  findWordEndingAfterEditTime(editTime: EditTime): TranscriptItem | undefined {
    return this.items[findFirstIndex(this.items, item => item.end.editTime >= editTime)]
  }

  findWordStartingBeforeEditTime(editTime: EditTime): TranscriptItem | undefined {
    return this.items[findFirstIndex(this.items, item => item.start.editTime >= editTime) - 1]
  }

  findWordEndingBeforeEditTime(editTime: EditTime): TranscriptItem | undefined {
    return this.items[findFirstIndex(this.items, item => item.end.editTime > editTime) - 1]
  }

  // --- Finding text and what could be improved

  flattenWordsToTranscriptWithWordBreaks() {
    return flattenWords(this.items)
  }

  findMatchingItemGroups(searchText: string) {
    return findMatchingItemGroups(this.items, searchText)
  }

  getHesitations(includePunctuation = false) {
    return suggestedEdits.getHesitations(this.items, includePunctuation)
  }

  getHesitationsAsMatchGroups(includePunctuation = false) {
    return suggestedEdits.asMatchGroups(this.getHesitations(includePunctuation))
  }

  getPauses() {
    return suggestedEdits.getPauses(this.items)
  }

  getPausesAsMatchGroups() {
    return suggestedEdits.asMatchGroups(this.getPauses())
  }

  getRepeatWords(includePunctuation = false) {
    return suggestedEdits.getRepeatWords(this.items, includePunctuation)
  }

  getRepeatWordsAsMatchedGroups(includePunctuation = false) {
    return suggestedEdits.asMatchGroups(this.getRepeatWords(includePunctuation))
  }

  getSuggestedEditCounts(mode: FillerMode, includePunctuation = false) {
    return suggestedEdits.getSuggestedEditCounts(this.items, mode, includePunctuation)
  }

  // --- Edits

  map(change: (item: TranscriptItem) => TranscriptItem): Transcript {
    return new Transcript(this.items.map(change), false)
  }

  addTime(seconds: Seconds): Transcript {
    return this.map(item => item.addTime(seconds))
  }

  /** One transcript more than there are times, which must ascend. */
  split(times: readonly Seconds[], tolerance = GROUP_AWARE_SPLIT_EPSILON): Transcript[] {
    if (times.length === 0) return [this]
    return splitAtTimes(this.items, times, tolerance).map(items => new Transcript(items, false))
  }

  /** Splits whatever lies at the time; the item that callers name isn't asked. */
  splitItem(_item: TranscriptItem, seconds: Seconds): Transcript {
    return new Transcript(
      this.items.flatMap(item => item.split(seconds)),
      false,
    )
  }

  /** The given items carry times relative to `start`. */
  rippleInsert(start: Seconds, end: Seconds, padWithSilence: boolean, items: Items): Transcript {
    const [head, tail] = this.split([start])
    const duration = end - start
    const inserted = padWithSilence ? padWithGaps(items, duration) : items
    return new Transcript(
      [
        ...head.items,
        ...inserted.map(item => item.modifiedCopyWithNewId().addTime(start)),
        ...tail.items.map(item => item.addTime(duration)),
      ],
      false,
    )
  }

  /** The shortened transcript and the items that went. */
  rippleDelete(start: Seconds, end: Seconds): [Transcript, TranscriptItem[]] {
    const duration = end - start
    const kept: TranscriptItem[] = []
    const deleted: TranscriptItem[] = []
    for (const item of this.items) {
      const itemStart = item.start.userTime
      const itemEnd = item.end.userTime
      if (itemEnd <= start) kept.push(item)
      else if (itemStart >= end) kept.push(item.addTime(-duration))
      else if (itemStart >= start && itemEnd <= end) deleted.push(item)
      else {
        const { editRate } = item.start
        const newStart = VerboloTime.fromUserTime(Math.min(itemStart, start), editRate)
        const newEnd = VerboloTime.fromUserTime(Math.max(itemEnd - duration, start), editRate)
        kept.push(item.modifiedCopy({ start: newStart, end: newEnd }))
      }
    }
    return [new Transcript(kept, false), deleted]
  }

  /** One word with the text takes the place of all targets. */
  replace(targets: Items, text: string): Transcript {
    const [first] = targets
    const dropped = new Set(targets)
    const items = this.items.flatMap(item => {
      if (!dropped.has(item)) return [item]
      if (item !== first) return []
      const { start } = first
      const end = targets[targets.length - 1].end
      return [item.modifiedCopyWithNewId({ text, start, end, isHesitation: false, isGap: false })]
    })
    return new Transcript(items, false)
  }

  /** With `normalize` the items carry project times, else times relative to `start`. Throws for items before it. */
  replaceSection(
    start: Seconds,
    items: Items,
    end = start + Transcript.end(items),
    normalize = false,
  ): Transcript {
    const relativeItems = normalize ? items.map(item => item.addTime(-start)) : items
    if (normalize && relativeItems.some(item => item.start.userTime < 0)) {
      throw new Error('Error, negative start time after normalizing transcript items for replacement')
    }
    const [shortened] = this.rippleDelete(start, end)
    return shortened.rippleInsert(start, end, true, relativeItems)
  }

  updateItems(items: Items): Transcript {
    const updates = new Map(items.toReversed().map(item => [item.id, item]))
    return this.map(item => updates.get(item.id) ?? item)
  }

  removeWords(items: Items): Transcript {
    const removed = new Set(items.map(item => item.id))
    return new Transcript(this.items.filter(item => !removed.has(item.id)).map(item => item.modifiedCopy({})))
  }

  /** This same transcript when no item's flags change, so that a rebuild makes nothing new. */
  doSilences(silencedRanges: readonly SilencedRange[]): Transcript {
    const items = markSilences(this.items, silencedRanges)
    return items === this.items ? this : new Transcript(items, false)
  }

  /** The neighbour gives way; words that the moved edge passes whole are gone. */
  adjustWordBoundaryRight(word: TranscriptItem, newEnd: VerboloTime): Transcript {
    const passed = this.findWords(word.getCenterTimestamp().userTime, newEnd.userTime)
    const itemAtEnd = this.findWordAtTime(newEnd.userTime)
    const neighbour = itemAtEnd?.id === word.id ? this.findWordStartingAfter(newEnd.userTime) : itemAtEnd
    return this.withMovedBoundary(
      passed,
      neighbour?.modifiedCopy({ start: newEnd }),
      word.modifiedCopy({ end: newEnd }),
    )
  }

  adjustWordBoundaryLeft(word: TranscriptItem, newStart: VerboloTime): Transcript {
    const passed = this.findWords(newStart.userTime, word.getCenterTimestamp().userTime)
    const itemAtStart = this.findWordAtTime(newStart.userTime)
    const neighbour = itemAtStart?.id === word.id ? this.findWordEndingBefore(newStart.userTime) : itemAtStart
    return this.withMovedBoundary(
      passed,
      neighbour?.modifiedCopy({ end: newStart }),
      word.modifiedCopy({ start: newStart }),
    )
  }

  private withMovedBoundary(passed: Items, neighbour: TranscriptItem | undefined, word: TranscriptItem) {
    const remaining = passed.length > 0 ? this.removeWords(passed) : this
    return remaining.updateItems(neighbour ? [neighbour, word] : [word])
  }
}

function padWithGaps(items: Items, duration: Seconds): Items {
  const first = Transcript.first(items)
  const last = Transcript.last(items)
  if (!first || !last) return items
  const { editRate } = first.start
  const before = new TranscriptItem({ start: VerboloTime.fromUserTime(0, editRate), end: first.start })
  const after = new TranscriptItem({
    start: last.end,
    end: VerboloTime.fromUserTime(duration, last.end.editRate),
  })
  const hasSpan = (gap: TranscriptItem) => gap.end.editTime - gap.start.editTime >= 1
  return [before, ...items, after].filter(item => (item !== before && item !== after) || hasSpan(item))
}
