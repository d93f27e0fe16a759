import { getUiOptionsState } from '../../stores/useUiOptionsStore'
import { getCommandIdFromKeyboardEvent, isTypedCharacter } from './keystrokes'
import type { ScriptEditing } from './ScriptEditing'
import { forgetAccent } from './typing'

interface Host {
  readonly script: Pick<ScriptEditing, 'inTurn' | 'invoke'>
}

export function handleKeyDown(event: KeyboardEvent, { script }: Host): void {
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

export function handleKeyPress(event: KeyboardEvent, { script }: Host): void {
  if (!isTypedCharacter(event) || getUiOptionsState().searchResults.searchIsFocused) return
  event.preventDefault()
  event.stopPropagation()
  if (event.key === ' ') script.invoke('space')
  else script.invoke('insertCharacter', event.key)
}
