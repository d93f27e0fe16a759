import type { EditTime } from '../../../engine/times'
import { getDisplayBoundsForTranscriptMatch } from '../../foundation/screen/transcriptMatchBounds'
import { findFirstIndex } from '../../model/transcript/findFirstIndex'
import type { Transcript } from '../../model/transcript/Transcript'
import type { TranscriptMatch } from '../../model/transcript/TranscriptItem'

export type FindMode = 'find' | 'replace' | 'hesitations' | 'pauses' | 'repeats'
/** One result: the matched letters of items that follow each other. */
export type Group = readonly TranscriptMatch[]
export type Span = readonly [start: EditTime, end: EditTime]

const selectionSimilarityEpsilon = 0.01

export const isTextMode = (mode: FindMode) => mode === 'find' || mode === 'replace'

export function findGroups(transcript: Transcript, mode: FindMode, text: string): TranscriptMatch[][] {
  if (mode === 'hesitations') return transcript.getHesitationsAsMatchGroups()
  if (mode === 'pauses') return transcript.getPausesAsMatchGroups()
  if (mode === 'repeats') return transcript.getRepeatWordsAsMatchedGroups()
  return transcript.findMatchingItemGroups(text)
}

/** Of its whole items. */
export const getItemSpan = (group: Group): Span => [
  group[0].item.start.editTime,
  group[group.length - 1].item.end.editTime,
]

/** Of its matched letters. */
export function getDisplaySpan(group: Group): Span {
  const boundsOf = (match: TranscriptMatch) =>
    getDisplayBoundsForTranscriptMatch(match, match.item.start.editTime, match.item.end.editTime)
  return [Math.round(boundsOf(group[0]).start), Math.round(boundsOf(group[group.length - 1]).end)]
}

/** -1 for none. */
export function findGroupContaining(groups: readonly Group[], [start, end]: Span): number {
  // A playhead at the end of one result belongs to what follows.
  const reach = Math.max(end, start + 1) - selectionSimilarityEpsilon
  const index = findFirstIndex(groups, group => getItemSpan(group)[1] >= reach)
  return groups[index] && getItemSpan(groups[index])[0] <= start + selectionSimilarityEpsilon ? index : -1
}

/** The one that holds the span, else the next, else the first. */
export function pickCurrentGroup(groups: readonly Group[], span: Span): number {
  const containing = findGroupContaining(groups, span)
  if (containing >= 0) return containing
  const next = findFirstIndex(groups, group => getItemSpan(group)[0] >= span[0])
  return next < groups.length ? next : 0
}
