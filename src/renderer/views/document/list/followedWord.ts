import type { EditTime } from '../../../../engine/times'
import type { Transcript } from '../../../model/transcript/Transcript'
import type { TranscriptItem } from '../../../model/transcript/TranscriptItem'
import { scriptingDoneOverlayHeight } from '../../scenes/buildTabPath'
import type { Band } from './listLayout'

/** What the list keeps in view. */
export interface Followed {
  readonly activeWord: TranscriptItem | null
  readonly selection: readonly [EditTime, EditTime] | null
}

/** The word at the end that has moved. When none has, the list stays where its reader has scrolled it. */
export function findFollowedWord(
  transcript: Transcript,
  now: Followed,
  before: Followed,
): TranscriptItem | undefined {
  if (now.activeWord && now.activeWord !== before.activeWord) return now.activeWord
  if (!now.selection) return undefined
  const [start, end] = now.selection
  if (start !== before.selection?.[0]) return transcript.findWordStartingAfterEditTime(start)
  return end !== before.selection[1] ? transcript.findWordEndingAfterEditTime(end) : undefined
}

/** The nearest scroll position that shows the line, clear of the tab at the bottom. */
export function getScrollTopShowing(line: Band, scrollTop: number, height: number): number {
  return Math.min(line.top, Math.max(scrollTop, line.bottom - height + scriptingDoneOverlayHeight))
}
