import { getUiOptionsState } from '../../stores/useUiOptionsStore'
import type { ProjectEditor } from '../ProjectEditor'
import { getCommandIdFromKeyboardEvent, isTypedCharacter } from './keystrokes'
import { forgetAccent } from './typing'

export function handleKeyDown(event: KeyboardEvent, { script }: ProjectEditor): void {
  const { scriptingCursorPosition, searchResults } = getUiOptionsState()
  const id = getCommandIdFromKeyboardEvent(event)
  if (!id || !scriptingCursorPosition || searchResults.searchIsFocused) return
  event.stopPropagation()
  script.inTurn(forgetAccent)
  // Behind a dead key it types the accent or an apostrophe, which only its key press tells.
  if (id === 'space') return
  event.preventDefault()
  script.invoke(id)
}

export function handleKeyPress(event: KeyboardEvent, { script }: ProjectEditor): void {
  if (!isTypedCharacter(event) || getUiOptionsState().searchResults.searchIsFocused) return
  event.preventDefault()
  event.stopPropagation()
  if (event.key === ' ') script.invoke('space')
  else script.invoke('insertCharacter', event.key)
}
