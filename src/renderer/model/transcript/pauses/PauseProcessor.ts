import type { EditTime, Seconds } from '../../../../engine/times'
import {
  maximumCommaLengthInSeconds,
  maximumPeriodLengthInSeconds,
  minimumGapLengthInSeconds,
  minimumPunctuationLengthInSeconds,
} from '../../../foundation/constants'
import type { UpdatedSectionTime } from '../sections/SectionsModel'
import { TranscriptItem } from '../TranscriptItem'
import { VerboloTime } from '../VerboloTime'
import { PauseProcessorSectionTracker, type UpdatedParagraphTime } from './PauseProcessorSectionTracker'

type Items = readonly TranscriptItem[]
type GapSize = 'small' | 'comma' | 'period' | 'full' | 'none'

/** Only with both given do their moves come back. */
type BreakTimes = [sectionTimes?: readonly EditTime[], paragraphTimes?: readonly EditTime[]]

export type ProcessedPauses = [
  items: TranscriptItem[],
  sectionTimes: UpdatedSectionTime[] | undefined,
  paragraphTimes: UpdatedParagraphTime[] | undefined,
]

/**
 * Turns recognised words with holes between them into a clean transcript: every pause is one item, a mark carries the
 * pause behind it, and pauses too short to edit go to the words around them.
 */
export class PauseProcessor {
  private readonly editRate: number

  constructor(editRate: number) {
    this.editRate = editRate
  }

  processPauses(
    items: Items,
    start: Seconds,
    end: Seconds,
    removeShortPunctuation: boolean,
    ...breakTimes: BreakTimes
  ): ProcessedPauses {
    return this.processPausesInternal(items, start, end, removeShortPunctuation, false, ...breakTimes)
  }

  processOnlyConsecutivePauses(
    items: Items,
    start: Seconds,
    end: Seconds,
    removeShortPunctuation: boolean,
    ...breakTimes: BreakTimes
  ): ProcessedPauses {
    return this.processPausesInternal(items, start, end, removeShortPunctuation, true, ...breakTimes)
  }

  processPausesInternal(
    items: Items,
    start: Seconds,
    end: Seconds,
    removeShortPunctuation: boolean,
    onlyCombineConsecutivePauses: boolean,
    ...[sectionTimes, paragraphTimes]: BreakTimes
  ): ProcessedPauses {
    if (removeShortPunctuation) {
      console.warn(
        'Warning, running pause processor with removeShortPunctuation enabled, which is likely undesirable',
      )
    }
    const tracker =
      sectionTimes && paragraphTimes && new PauseProcessorSectionTracker(sectionTimes, paragraphTimes)
    const filled = onlyCombineConsecutivePauses ? items : this.fillHolesWithGaps(items, start, end, tracker)
    const combined = this.combineConsecutivePauses(filled, removeShortPunctuation, tracker)
    const merged = onlyCombineConsecutivePauses ? combined : this.mergeSmallGaps(combined, tracker)
    return [merged, tracker?.getUpdatedSectionTimes(), tracker?.getUpdatedParagraphTimes()]
  }

  makeGap(start: Seconds, end: Seconds): TranscriptItem {
    return new TranscriptItem({ start: this.toTime(start), end: this.toTime(end), isHesitation: false })
  }

  private toTime(seconds: Seconds): VerboloTime {
    return VerboloTime.fromUserTime(seconds, this.editRate)
  }

  fillHolesWithGaps(
    items: Items,
    start: Seconds,
    end: Seconds,
    tracker?: PauseProcessorSectionTracker,
  ): TranscriptItem[] {
    const filled: TranscriptItem[] = []
    let position = this.toTime(start)
    for (const item of items) {
      // Compared in edit units: a difference of less than one would make a gap without length.
      if (item.start.editTime > position.editTime) {
        const gap = this.makeGap(position.userTime, item.start.userTime)
        filled.push(gap)
        tracker?.replaceSingleWord(item, gap)
      }
      filled.push(item)
      position = item.end
    }
    if (position.editTime < this.toTime(end).editTime) filled.push(this.makeGap(position.userTime, end))
    return filled
  }

  /** Holes too short for a pause of their own go half to each neighbour; longer ones stay. */
  shareSmallHoles(items: Items): TranscriptItem[] {
    let start = items[0]?.start
    return items.map((item, i) => {
      const next = items[i + 1]
      const hole = next && new TranscriptItem({ start: item.end, end: next.start })
      const isShared = hole && hole.lengthInSeconds > 0 && this.gapSizeOf(hole) === 'small'
      const end = isShared ? this.findEdge(item, hole, next) : item.end
      const widened = item.modifiedCopy({ start, end })
      start = isShared ? end : next?.start
      return widened
    })
  }

  /** Pauses join across paragraphs, never across scenes. */
  combineConsecutivePauses(
    items: Items,
    removeShortPunctuation: boolean,
    tracker?: PauseProcessorSectionTracker,
  ): TranscriptItem[] {
    const combined: TranscriptItem[] = []
    items.forEach((item, i) => {
      const previous = combined.at(-1)
      const canJoin =
        previous?.isSpeechGap &&
        item.isSpeechGap &&
        tracker?.getSectionStart(previous) === tracker?.getSectionStart(item)
      if (!canJoin) {
        combined.push(item)
        return
      }
      combined[combined.length - 1] = this.combineTwoPausesIntoOne(previous, item)
      tracker?.removeSingleWord(item, items[i + 1])
    })
    if (!removeShortPunctuation) return combined
    return combined.map(item =>
      item.isPunctuation && item.lengthInSeconds < minimumPunctuationLengthInSeconds
        ? this.makeGap(item.start.userTime, item.end.userTime)
        : item,
    )
  }

  gapSizeOf(item: TranscriptItem): GapSize {
    if (!item.isGap) return 'none'
    const duration = item.lengthInSeconds
    if (duration < minimumGapLengthInSeconds) return 'small'
    if (duration < maximumCommaLengthInSeconds) return 'comma'
    return duration < maximumPeriodLengthInSeconds ? 'period' : 'full'
  }

  /** Small gaps go half to each neighbour with sound, those as long as a mark to the mark before them. */
  mergeSmallGaps(items: Items, tracker?: PauseProcessorSectionTracker): TranscriptItem[] {
    if (items.length < 2) return [...items]
    const merged: TranscriptItem[] = []
    let freeStart: VerboloTime | undefined
    items.forEach((original, i) => {
      const next = items[i + 1]
      const item = freeStart ? original.modifiedCopy({ start: freeStart }) : original
      if (freeStart) tracker?.updateWordStartTime(original, freeStart.editTime)
      freeStart = undefined
      const previous = merged.at(-1)
      const size = this.gapSizeOf(item)
      const scriptOnly = !!previous && areTyped(previous, item)
      const canShare = [previous, next].some(neighbour => neighbour && !neighbour.scriptOnly)

      if (size === 'small' && canShare) {
        freeStart = item.start
        if (!previous) return
        freeStart = this.findEdge(previous, item, next)
        merged[merged.length - 1] = previous.modifiedCopy({ end: freeStart })
        tracker?.removeSingleWord(item, next)
      } else if (size === 'small' || size === 'none' || !previous?.isPunctuation) {
        merged.push(item)
      } else if (size === 'comma' || (size === 'period' && previous.text !== ',')) {
        merged[merged.length - 1] = previous.modifiedCopy({ end: item.end, scriptOnly })
        tracker?.removeSingleWord(item, next)
      } else {
        merged[merged.length - 1] = item.modifiedCopy({ start: previous.start, scriptOnly })
        tracker?.removeSingleWord(previous, item)
        tracker?.updateWordStartTime(item, previous.start.editTime)
      }
    })
    const last = merged[merged.length - 1]
    return freeStart ? merged.with(-1, last.modifiedCopy({ end: items[items.length - 1].end })) : merged
  }

  /** Up to where a small gap goes to the word before it. A typed word gets none of it, for it has no sound. */
  private findEdge(
    previous: TranscriptItem,
    { start, end }: TranscriptItem,
    next?: TranscriptItem,
  ): VerboloTime {
    if (next?.scriptOnly) return end
    return previous.scriptOnly ? start : this.toTime((start.userTime + end.userTime) / 2)
  }

  /** Any mark wins over a gap, and any other mark over a comma before it. */
  getNewConsecutivePauseText(previous: TranscriptItem, current: TranscriptItem): string {
    if (!previous.isSpeechGap || !current.isSpeechGap) {
      throw new Error('Expected two speech gaps for getNewConsecutivePauseText')
    }
    if (previous.isGap !== current.isGap) return previous.isGap ? current.text : previous.text
    return previous.text === ',' && current.isPunctuation ? current.text : previous.text
  }

  combineTwoPausesIntoOne(previous: TranscriptItem, current: TranscriptItem): TranscriptItem {
    const { start } = previous
    const { end } = current
    const duration = end.userTime - start.userTime
    const text = this.getNewConsecutivePauseText(previous, current)
    const scriptOnly = areTyped(previous, current)
    const isTooLongForMark =
      duration >= maximumPeriodLengthInSeconds || (duration >= maximumCommaLengthInSeconds && text === ',')
    if (!isTooLongForMark && previous.isPunctuation) return previous.modifiedCopy({ end, text, scriptOnly })
    if (!isTooLongForMark && current.isPunctuation) return current.modifiedCopy({ start, text, scriptOnly })
    return this.makeGap(start.userTime, end.userTime)
  }
}

/** A typed mark that takes in a recorded pause has sound from then on, which must not go with its text. */
function areTyped(a: TranscriptItem, b: TranscriptItem): boolean {
  return a.scriptOnly && b.scriptOnly
}
