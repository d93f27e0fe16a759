import type { ScriptLine } from '../../../model/transcript/lines/SectionGeometry'
import { getOrderedPositions } from '../../../model/transcript/selection/ScriptSelection'
import type { UiOptionsState } from '../../../stores/useUiOptionsStore'

/** The part of the view's state that shows on a line. What happens on other lines leaves every value as it is. */
export function getLineState({ items, startWordIndex }: ScriptLine, state: UiOptionsState) {
  const {
    scriptingMode,
    scriptingSelection,
    scriptingCursorPosition: cursor,
    activeWord,
    searchResults,
  } = state
  const selection = state.selection.currentSelection
  const reaches = (first: number, last: number) =>
    scriptingMode && last >= startWordIndex && first < startWordIndex + items.length
  const holdsCursor = cursor && reaches(cursor.wordIndex, cursor.wordIndex)
  const letters = getOrderedPositions(scriptingSelection)
  const isSelected =
    selection &&
    selection[1] >= items[0].word.start.editTime &&
    selection[0] <= items.at(-1)!.word.end.editTime
  const isActive = items.some(({ word }) => word.id === activeWord?.id)
  return {
    scriptingMode,
    selection: isSelected && !scriptingMode ? selection : null,
    scriptingSelection:
      letters && reaches(letters[0].wordIndex, letters[1].wordIndex) ? scriptingSelection : null,
    cursor: holdsCursor ? cursor : null,
    composedText: holdsCursor ? state.scriptingComposedText : '',
    activeId: isActive ? activeWord?.id : undefined,
    isPlaying: isActive && state.isPlaying,
    /** Null while nothing is searched. */
    foundWords: searchResults.searchIsFocused && searchResults.searchText ? searchResults.foundWords : null,
  }
}
