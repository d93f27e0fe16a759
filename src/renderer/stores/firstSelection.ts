import { makeIPCProxy } from '../foundation/messages/ipcProxy'
import { hasSameContent } from '../model/transcript/hasSameContent'
import type { FirstSelection } from '../model/transcript/selection/SelectionHost'

const nothingSelected: FirstSelection = { firstSelectedWord: null, hasMoreThanOneSelectedWord: false }

/** Tells the main process, whose menus name what is selected. */
export const FirstSelectionObservable = makeIPCProxy('selection-manager', 'selectionChanged', {
  value: nothingSelected,
})

export function setFirstSelectionValues(selection: FirstSelection): void {
  if (!hasSameContent(selection, FirstSelectionObservable.value)) FirstSelectionObservable.value = selection
}
