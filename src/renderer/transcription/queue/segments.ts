// How a range is cut into segments that overlap, and how their words become one list again.
import type { Seconds } from '../../../engine/times'
import { ceilToTwoDecimals, clamp } from '../../foundation/values/numeric'
import type { RecognizedWord } from '../../model/transcript/text/recognizedWords'

export type Segment = readonly [start: Seconds, end: Seconds]

interface SegmentWords {
  readonly start: Seconds
  readonly end: Seconds
  /** Their times count from `start`. */
  readonly words: readonly RecognizedWord[]
}

export const maxConcurrentChunks = 8
export const minChunkDuration = 30
const maxChunkDuration = 60
const chunkEdgeOverlapSeconds = 2

export const getChunkDuration = (duration: Seconds) =>
  clamp(ceilToTwoDecimals(duration / maxConcurrentChunks), minChunkDuration, maxChunkDuration)

/** A rest that is shorter than the minimum joins the last segment. */
export function createSegments(
  timeStamp: Seconds,
  duration: Seconds,
  segmentDuration: Seconds,
  minSegmentDuration: Seconds,
): Segment[] {
  const segments: Segment[] = []
  const end = timeStamp + duration
  for (let start = timeStamp; start < end; start += segmentDuration) {
    if (start + segmentDuration + minSegmentDuration >= end) return [...segments, [start, end]]
    segments.push([start, start + segmentDuration + chunkEdgeOverlapSeconds])
  }
  return segments
}

const toHundredths = (seconds: Seconds) => Math.round(seconds * 100)

/** Words in an overlap come from the earlier segment, which has heard what led up to them. */
export function resolveOverlaps(segments: readonly SegmentWords[]): SegmentWords[] {
  let cut = 0
  return segments.map((segment, index) => {
    const start = Math.max(segment.start, cut)
    const words = start === segment.start ? segment.words : skip(segment.words, start - segment.start)
    const isLast = index === segments.length - 1
    const lastWordEnd = start + (words.at(-1)?.end ?? 0)
    cut = Math.max(isLast ? segment.end : segment.end - chunkEdgeOverlapSeconds, lastWordEnd)
    return { start, end: cut, words }
  })
}

/** In whole hundredths: as fractions, a word that starts exactly at the cut could seem to start before it. */
function skip(words: readonly RecognizedWord[], seconds: Seconds): RecognizedWord[] {
  const move = (time: Seconds) => (toHundredths(time) - toHundredths(seconds)) / 100
  return words
    .map(word => ({ ...word, start: move(word.start), end: move(word.end) }))
    .filter(word => word.start >= 0)
}
