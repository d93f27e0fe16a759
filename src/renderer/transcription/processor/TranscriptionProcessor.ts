import { getChunksForTranscriptProcessor } from '../../alignment/alignmentChunks'
import { type CancelToken, throwIfCanceled } from '../../foundation/tasks/cancellation'
import { PauseProcessor } from '../../model/transcript/pauses/PauseProcessor'
import type { UpdatedSectionTime } from '../../model/transcript/sections/SectionsModel'
import type { TranscriptItem } from '../../model/transcript/TranscriptItem'
import { VerboloTime } from '../../model/transcript/VerboloTime'
import { clipItems, itemsStartingIn, timesIn } from '../itemTimes'
import type { BreakTimes } from '../TranscriptionResult'
import { logTranscriptionError } from '../transcriptionErrors'
import { getParagraphTimesAndSplitOnSections } from './paragraphs'
import { mergeWithLeftoverSilenceFromPreviousChunk, splitTrailingSilence } from './sharedSilence'

type Items = readonly TranscriptItem[]

/** Edit units. */
export interface Span {
  readonly start: number
  readonly end: number
}

/** Times are edit units from the range's start. */
export interface ProcessedRange {
  readonly editRate: number
  readonly duration: number
  readonly sectionTimes: readonly number[]
  readonly paragraphTimes: readonly number[]
  /** Absent where no aligner serves the language. */
  readonly alignWords?: (items: Items, chunk: Span) => Promise<Items>
}

/**
 * Aligns the words of a range and gives them pauses and paragraphs, chunk by chunk: what fails in one chunk leaves
 * its words as they came and doesn't touch the others. It runs once.
 */
export class TranscriptionProcessor {
  private readonly range: ProcessedRange
  private readonly transcriptItems: TranscriptItem[] = []
  private readonly updatedSectionTimes: UpdatedSectionTime[] = []
  private readonly newParagraphTimes: number[] = []
  private hasAlignmentFailed = false
  private processedEnd = 0

  constructor(range: ProcessedRange) {
    this.range = range
  }

  async postProcessInChunks(
    items: Items,
    token: CancelToken,
  ): Promise<BreakTimes & { transcriptItems: Items; didAlign: boolean }> {
    const duration = VerboloTime.fromEditTime(this.range.duration, this.range.editRate)
    const chunks = getChunksForTranscriptProcessor(items, duration).map(({ startTime, endTime }) => ({
      start: startTime.editTime,
      end: endTime.editTime,
    }))
    let leftover: Items = []
    for (const chunk of chunks) {
      throwIfCanceled(token)
      const aligned = await this.align(itemsStartingIn(items, chunk.start, chunk.end), chunk)
      const merged = mergeWithLeftoverSilenceFromPreviousChunk(aligned, leftover)
      if (chunk === chunks.at(-1)) this.append(merged, chunk.end)
      else {
        const [spoken, silence] = splitTrailingSilence(merged)
        this.append(spoken, spoken[spoken.length - 1].end.editTime)
        leftover = silence
      }
    }
    const { transcriptItems, updatedSectionTimes, newParagraphTimes } = this
    const didAlign = !!this.range.alignWords && !this.hasAlignmentFailed
    return { transcriptItems, updatedSectionTimes, newParagraphTimes, didAlign }
  }

  private async align(items: Items, chunk: Span): Promise<Items> {
    try {
      return (await this.range.alignWords?.(items, chunk)) ?? items
    } catch (error) {
      logTranscriptionError(`Failed to align [${chunk.start}, ${chunk.end}]:`, error)
      this.hasAlignmentFailed = true
      return items
    }
  }

  private append(chunkItems: Items, end: number): void {
    const start = this.processedEnd
    const [items, updatedSectionTimes] = this.processPauses(clipItems(chunkItems, start, end), { start, end })
    const sectionTimes = updatedSectionTimes.flatMap(update => update.newSectionStartTime ?? [])
    const [split, paragraphTimes] = getParagraphTimesAndSplitOnSections(items, sectionTimes, start === 0)
    for (const item of split) this.transcriptItems.push(item)
    this.updatedSectionTimes.push(...updatedSectionTimes)
    this.newParagraphTimes.push(...paragraphTimes)
    this.processedEnd = end
  }

  private processPauses(items: Items, { start, end }: Span): [Items, UpdatedSectionTime[]] {
    const { editRate, sectionTimes, paragraphTimes } = this.range
    try {
      const [processed, updatedSectionTimes = []] = new PauseProcessor(editRate).processPauses(
        items,
        start / editRate,
        end / editRate,
        false,
        timesIn(sectionTimes, start, end),
        timesIn(paragraphTimes, start, end),
      )
      return [processed, updatedSectionTimes]
    } catch (error) {
      logTranscriptionError(`Failed to process the pauses of [${start}, ${end}]:`, error)
      return [items, []]
    }
  }
}
