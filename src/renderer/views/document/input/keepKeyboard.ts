import { isTypedIntoText } from '../../../chrome/shortcuts/keyBinder'
import { isLayerOpen } from '../../../chrome/shortcuts/openLayers'
import { isTypedCharacter } from '../../../editor/scripting/keystrokes'
import { elementHasParentWithClass } from '../../../foundation/screen/elements'
import { classNames } from '../../../foundation/screen/interfaceConstants'
import { getUiOptionsState } from '../../../stores/useUiOptionsStore'

/**
 * While a script is written, its list has the keyboard: an input method writes only there, and on a button the letters
 * would be lost and a blank would press it.
 */
export function keepKeyboard(list: HTMLElement, signal: AbortSignal): void {
  const take = () => list.focus({ preventScroll: true })
  const isFree = () =>
    !signal.aborted &&
    document.hasFocus() &&
    !isLayerOpen() &&
    getUiOptionsState().blockingModalsVisible === 0

  /** Text fields and what Tab has led to show that they have the keyboard, pressed buttons don't. */
  const takeUnlessShown = () => {
    if (isFree() && !document.activeElement?.matches(':focus-visible')) take()
  }

  const takeForLetter = (event: KeyboardEvent) => {
    const isForScript = isTypedCharacter(event) && event.key !== ' ' && !isTypedIntoText(event)
    if (isForScript && isFree() && !elementHasParentWithClass(event.target, classNames.hotkeyBoundary)) take()
  }

  take()
  // Before the click: what that opens will give the keyboard back to where it was.
  document.addEventListener('mouseup', takeUnlessShown, { signal, capture: true })
  // Only afterwards is it known who has it, and what had it may be gone.
  document.addEventListener('focusout', () => setTimeout(takeUnlessShown), { signal })
  // The letter itself then comes to the list.
  document.addEventListener('keydown', takeForLetter, { signal, capture: true })
}
