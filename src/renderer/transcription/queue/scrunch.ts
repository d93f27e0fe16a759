// A transcript is scrunched where more words start within a second than anybody can say: the recognizer went wrong.
import type { Seconds } from '../../../engine/times'
import type { TranscriptItem } from '../../model/transcript/TranscriptItem'
import { VerboloTime } from '../../model/transcript/VerboloTime'

type Items = readonly TranscriptItem[]

interface ScrunchRange {
  readonly startIndex: number
  /** Exclusive. */
  readonly endIndex: number
}

export interface ResultChunk {
  readonly transcriptItems: Items
  readonly start: Seconds
  readonly end: Seconds
  readonly hasTranscriptScrunch: boolean
}

const MAX_WORDS_PER_SECOND = 15
const SCRUNCH_TIME_RANGE_SECONDS = 1
/** The words behind a scrunch are often misplaced too. */
const SCRUNCH_WORD_PADDING = 8
const MIN_WORDS_FOR_DEBUG_SCRUNCH = 50

/** In order; ranges that would touch are one. */
export function findScrunchedTranscriptRanges(items: Items): ScrunchRange[] {
  const ranges: ScrunchRange[] = []
  let windowEnd = 0
  items.forEach((item, index) => {
    const limit = item.start.userTime + SCRUNCH_TIME_RANGE_SECONDS
    while (windowEnd < items.length && items[windowEnd].start.userTime < limit) windowEnd++
    if (windowEnd - index < MAX_WORDS_PER_SECOND) return
    const previous = ranges.at(-1)
    const startIndex = previous && index <= previous.endIndex ? previous.startIndex : index
    if (startIndex !== index) ranges.pop()
    ranges.push({ startIndex, endIndex: Math.min(windowEnd + SCRUNCH_WORD_PADDING, items.length) })
  })
  return ranges
}

/** The chunks cover the whole range. A scrunched one takes the silence on both its sides. */
export function splitResultsOnScrunchRanges(
  items: Items,
  scrunchRanges: readonly ScrunchRange[],
  startTime: Seconds,
  endTime: Seconds,
): ResultChunk[] {
  const chunks: ResultChunk[] = []
  let nextIndex = 0
  const addChunk = (endIndex: number, end: Seconds, hasTranscriptScrunch: boolean) => {
    const start = chunks.at(-1)?.end ?? startTime
    chunks.push({ transcriptItems: items.slice(nextIndex, endIndex), start, end, hasTranscriptScrunch })
    nextIndex = endIndex
  }
  for (const { startIndex, endIndex } of scrunchRanges) {
    if (startIndex > nextIndex) addChunk(startIndex, items[startIndex - 1].end.userTime, false)
    addChunk(endIndex, items[endIndex]?.start.userTime ?? endTime, true)
  }
  if (nextIndex < items.length || chunks.length === 0) addChunk(items.length, endTime, false)
  return chunks
}

/** For the debug setting: squeezes two runs of words into a second each. */
export function debugMakeScrunchRangesInAudioInPlace(items: TranscriptItem[]): void {
  if (items.length < MIN_WORDS_FOR_DEBUG_SCRUNCH) {
    throw new Error(
      `Error while simulating scrunch range error. Expected at least ${MIN_WORDS_FOR_DEBUG_SCRUNCH} words in the input transcript`,
    )
  }
  scrunchItemsAtIndexInPlace(items, Math.floor(items.length / 3))
  scrunchItemsAtIndexInPlace(items, Math.floor((2 * items.length) / 3))
}

function scrunchItemsAtIndexInPlace(items: TranscriptItem[], first: number): void {
  const { userTime, editRate } = items[first].start
  const slot = (index: number) => VerboloTime.fromUserTime(userTime + index / MAX_WORDS_PER_SECOND, editRate)
  for (let i = 0; i < MAX_WORDS_PER_SECOND; i++) {
    items[first + i] = items[first + i].modifiedCopy({ start: slot(i), end: slot(i + 1) })
  }
}
