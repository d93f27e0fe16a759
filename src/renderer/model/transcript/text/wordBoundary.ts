import type { Seconds } from '../../../../engine/times'
import { findFirstIndex } from '../findFirstIndex'
import type { Transcript } from '../Transcript'
import type { TranscriptItem } from '../TranscriptItem'

/** Seconds by which the playhead may miss the start, the end or a word's edge and still be there. */
export const EDGE_SLOP = 0.01

export const hasBoundary = ({ start, end }: Pick<TranscriptItem, 'start' | 'end'>, seconds: Seconds) =>
  [start, end].some(edge => Math.abs(edge.userTime - seconds) <= EDGE_SLOP)

/** Pauses have edges too. */
export function isAtWordBoundary({ items }: Pick<Transcript, 'items'>, seconds: Seconds): boolean {
  const item = items[findFirstIndex(items, ({ end }) => seconds - end.userTime <= EDGE_SLOP)]
  return !!item && hasBoundary(item, seconds)
}
