import { findFirstIndex } from '../../../model/transcript/findFirstIndex'
import type { SelectionRange } from '../../../model/transcript/selection/SelectionRange'
import type { TranscriptModel } from '../../../model/transcript/TranscriptModel'

const justifications = { ascending: 'right', descending: 'left', none: 'center' } as const

/** The controls stand at the end that was selected last, under a word that is selected whole. Null without one. */
export function chooseFloatingControls(
  model: TranscriptModel,
  { currentSelection, selectionDirection }: SelectionRange,
) {
  if (!currentSelection) return null
  const { items } = model.transcript
  const [start, end] = currentSelection
  const first = findFirstIndex(items, item => item.start.editTime >= start)
  const last = findFirstIndex(items, item => item.end.editTime > end) - 1
  if (last < first) return null
  return {
    anchor: items[selectionDirection === 'ascending' ? last : first],
    justification: justifications[selectionDirection],
    deleteAction: model.hasSilenceOrNonsilence(start, end).hasNonSilence ? 'silence' : 'delete',
  } as const
}
