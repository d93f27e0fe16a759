import { getUiOptionsState } from '../../stores/useUiOptionsStore'
import type { ProjectEditor } from '../ProjectEditor'
import { getCommandIdFromKeyboardEvent, isTypedCharacter } from './keystrokes'
import { forgetAccent } from './typing'

export function handleKeyDown(event: KeyboardEvent, { script }: ProjectEditor): void {
  const { scriptingCursorPosition, searchResults } = getUiOptionsState()
  const id = getCommandIdFromKeyboardEvent(event)
  if (!id || !scriptingCursorPosition || searchResults.searchIsFocused) return
  consume(event)
  script.inTurn(forgetAccent)
  script.invoke(id)
}

export function handleKeyPress(event: KeyboardEvent, { script }: ProjectEditor): void {
  if (!isTypedCharacter(event) || getUiOptionsState().searchResults.searchIsFocused) return
  consume(event)
  script.invoke('insertCharacter', event.key)
}

function consume(event: Event): void {
  event.preventDefault()
  event.stopPropagation()
}
