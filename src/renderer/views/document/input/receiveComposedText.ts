import type { ProjectEditor } from '../../../editor/ProjectEditor'
import { classNames } from '../../../foundation/screen/interfaceConstants'
import { debounceToIdleCallback } from '../../../foundation/tasks/scheduling'
import { setScriptingComposedText, useUiOptionsStore } from '../../../stores/useUiOptionsStore'

/**
 * Lets input methods, dead keys and emoji pickers write into the script while the list has the focus. They need
 * something editable, but a text field would take the hot keys too: an edit context gets only what they write.
 */
export function receiveComposedText(list: HTMLElement, { script }: ProjectEditor, signal: AbortSignal): void {
  const context = new EditContext()
  let isComposing = false

  /** Their windows open beside the cursor. */
  function tellPlace(): void {
    const place = list.querySelector(`.${classNames.scriptCursor}`)?.getBoundingClientRect()
    if (!place) return
    context.updateControlBounds(place)
    context.updateSelectionBounds(place)
  }

  function write(text: string): void {
    context.updateText(0, context.text.length, '')
    context.updateSelection(0, 0)
    setScriptingComposedText('')
    // Vietnamese words come with the blank behind them, which ends them as a pressed one does.
    const word = text.replace(/\s$/, '')
    if (word) script.invoke('insertCharacter', word)
    if (word !== text) script.invoke('space')
  }

  context.addEventListener('compositionstart', () => {
    isComposing = true
    tellPlace()
  })
  context.addEventListener('textupdate', ({ text }) => {
    if (isComposing) setScriptingComposedText(context.text)
    else write(text)
  })
  context.addEventListener('compositionend', ({ data }) => {
    isComposing = false
    write(data)
  })
  const unsubscribe = useUiOptionsStore.subscribe(({ scriptingCursorPosition }, before) => {
    if (scriptingCursorPosition !== before.scriptingCursorPosition)
      debounceToIdleCallback('composed-text-place', tellPlace)
  })

  // The context lets the browser select text, too, and its own drag would race through the list. It begins anew at
  // every text that the pointer comes to, also at those beside the list or over it.
  let isPressFromList = false
  const notePress = ({ target }: Event) => {
    isPressFromList = list.contains(target as Node)
  }
  const refuseSelection = (event: Event) => {
    const { target } = event
    const isField = target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement
    if (isPressFromList && !isField) event.preventDefault()
  }
  document.addEventListener('mousedown', notePress, { signal, capture: true })
  document.addEventListener('selectstart', refuseSelection, { signal })

  setEditContext(list, context)
  signal.addEventListener('abort', () => {
    unsubscribe()
    setEditContext(list, null)
  })
}

/** The browser asks for it only when the focus arrives. */
function setEditContext(list: HTMLElement, context: EditContext | null): void {
  const hasFocus = document.activeElement === list
  if (hasFocus) list.blur()
  list.editContext = context
  if (hasFocus) list.focus({ preventScroll: true })
}
