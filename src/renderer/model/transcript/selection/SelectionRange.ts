import type { EditTime } from '../../../../engine/times'

/** Which way a selection was last grown; its other end is the fixed one. "none" when it was set as a whole. */
export type SelectionDirection = 'ascending' | 'descending' | 'none'

export interface SelectionRange {
  currentSelection: [EditTime, EditTime] | null
  selectionDirection: SelectionDirection
  /** While a drag still changes it; views don't scroll after such a range. */
  isIntermediateSelection: boolean
}

export const emptySelectionRange: SelectionRange = {
  currentSelection: null,
  selectionDirection: 'none',
  isIntermediateSelection: false,
}
