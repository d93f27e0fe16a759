/*
 * Writes the segments as JSON with a single tier, whose span runs from the first segment's start
 * to the last one's end, so they have to be in order of time.
 */
import type { Seconds } from '../../../engine/times'
import type { TextGrid } from '../../../protocols/captionService'
import type { AlignerSegment } from './AlignerStrategy'

/** There has to be at least one segment. */
export function segmentsToTextgridFile(segments: readonly AlignerSegment[]): string {
  const span = { start: segments[0].start, end: segments[segments.length - 1].end }
  const entries = segments.map(({ start, end, text }): [Seconds, Seconds, string] => [start, end, text])
  return JSON.stringify({
    ...span,
    tiers: { onlyTier: { type: 'IntervalTier', ...span, entries } },
  } satisfies TextGrid)
}
