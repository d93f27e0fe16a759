import { sendLocalCommand } from '../../../foundation/commands/commandBus'
import { hasSameContent } from '../hasSameContent'

/** Which way a selection was last grown; its other end is the fixed one. "none" when it was set as a whole. */
export type SelectionDirection = 'ascending' | 'descending' | 'none'

export interface SelectionRange {
  /** Start and end in edit units. */
  currentSelection: [number, number] | null
  selectionDirection: SelectionDirection
  /** While a drag still changes it; views don't scroll after such a range. */
  isIntermediateSelection: boolean
}

export const selectionRangeHolderInitialValue: SelectionRange = {
  currentSelection: null,
  selectionDirection: 'none',
  isIntermediateSelection: false,
}

/** The one selected range of this process. It outlives the project that it was made in. */
export const SelectionRangeHolder: { value: SelectionRange } = { value: selectionRangeHolderInitialValue }

export function setSelectionRangeValues(range: SelectionRange): void {
  const { currentSelection, selectionDirection, isIntermediateSelection } = range
  const newValue = { currentSelection, selectionDirection, isIntermediateSelection }
  if (hasSameContent(newValue, SelectionRangeHolder.value)) return
  SelectionRangeHolder.value = newValue
  sendLocalCommand('selectionRangeChanged', newValue)
}
