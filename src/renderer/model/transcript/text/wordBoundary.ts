import type { Transcript } from '../Transcript'
import type { TranscriptItem } from '../TranscriptItem'

/** Seconds by which the playhead may miss the start, the end or a word's edge and still be there. */
export const EDGE_SLOP = 0.01

export const hasBoundary = ({ start, end }: Pick<TranscriptItem, 'start' | 'end'>, seconds: number) =>
  [start, end].some(edge => Math.abs(edge.userTime - seconds) <= EDGE_SLOP)

/** Pauses have edges too. */
export const isAtWordBoundary = ({ items }: Pick<Transcript, 'items'>, seconds: number) =>
  items.some(item => hasBoundary(item, seconds))
