/** True when the key was used: then nothing else gets it. */
type KeyHandler = (event: KeyboardEvent, key: string) => boolean
/** Asked before each handler; true leaves the key alone. */
export type StopTest = (event: KeyboardEvent, element: Element | null, key: string) => boolean

/**
 * Runs a handler for a pressed key such as "mod+shift+z". The modifier keys must match exactly, and a later binding of
 * a key takes the place of the earlier one. The returned function ends it all.
 */
export function bindKeys(
  bindings: ReadonlyMap<string, KeyHandler>,
  shouldStop: StopTest = isTypedIntoText,
): () => void {
  const onKeyDown = (event: KeyboardEvent) => {
    const key = getKeyStrings(event).find(name => bindings.has(name))
    if (key === undefined) return
    const element = event.target instanceof Element ? event.target : null
    if (shouldStop(event, element, key) || !bindings.get(key)?.(event, key)) return
    event.preventDefault()
    event.stopPropagation()
  }
  document.addEventListener('keydown', onKeyDown)
  return () => document.removeEventListener('keydown', onKeyDown)
}

const keyNames: Readonly<Record<string, string>> = {
  ' ': 'space',
  ArrowDown: 'down',
  ArrowLeft: 'left',
  ArrowRight: 'right',
  ArrowUp: 'up',
  Delete: 'del',
  Escape: 'esc',
}

/** What the key is called: first by what it types, then by where it is. */
export function getKeyStrings(
  event: Pick<KeyboardEvent, 'key' | 'code' | 'ctrlKey' | 'altKey' | 'shiftKey' | 'metaKey' | 'isComposing'> &
    Partial<Pick<KeyboardEvent, 'getModifierState'>>,
): string[] {
  const { key, code, ctrlKey, altKey, shiftKey, metaKey, isComposing } = event
  // AltGr reports itself as Ctrl and Alt, but it types characters.
  if (metaKey || isComposing || event.getModifierState?.('AltGraph')) return []
  const names = [(keyNames[key] ?? key).toLowerCase()]
  // Some keyboards type the digits only with Shift.
  const digit = /^Digit(\d)$/.exec(code)?.[1]
  const letter = nameLetter(event)
  if (digit) names.push(digit)
  else if (letter !== key.toLowerCase()) names.push(letter)
  const modifiers = `${ctrlKey ? 'mod+' : ''}${altKey ? 'alt+' : ''}`
  const withShift = names.map(name => `${modifiers}${shiftKey ? 'shift+' : ''}${name}`)
  // A French keyboard types the full stop only with Shift.
  return shiftKey && isMark(key) ? [...withShift, modifiers + key] : withShift
}

/** What the key types, in lower case. Greek and Cyrillic letters are named by their place on a Latin keyboard. */
export function nameLetter({ key, code }: Pick<KeyboardEvent, 'key' | 'code'>): string {
  const place = key.length === 1 && key > '~' ? /^Key([A-Z])$/.exec(code)?.[1] : undefined
  return (place ?? key).toLowerCase()
}

const isMark = (key: string) => /^[!-/:-@[-`{-~]$/.test(key)

const buttonLikeInputs = new Set(['button', 'checkbox', 'color', 'file', 'image', 'radio', 'reset', 'submit'])

/** A key that was pressed in a text field, a list or an editable element belongs there. */
export function isTypedIntoText(event: KeyboardEvent): boolean {
  // An event from inside a shadow tree names the tree's host as its target.
  const element = event.composedPath()[0]
  if (element instanceof HTMLInputElement) return !buttonLikeInputs.has(element.type)
  return (
    element instanceof HTMLSelectElement ||
    element instanceof HTMLTextAreaElement ||
    (element instanceof HTMLElement && element.isContentEditable)
  )
}
