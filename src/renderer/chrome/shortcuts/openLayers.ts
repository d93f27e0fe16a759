import { isTypedIntoText, nameLetter } from './keyBinder'

/** Returns whether the key is used up: then nothing else gets it. */
export type KeyTaker = (event: KeyboardEvent) => boolean

/** What lies open over the document: menus, lists, flyouts and dialogs, the last one opened on top. */
const layers: KeyTaker[] = []

/** Whether the keys of the document and of the commands have to rest. */
export const isLayerOpen = () => layers.length > 0

/** From now on the keys are this layer's, until it closes or another one opens above it. */
export function openLayer(takeKey: KeyTaker): () => void {
  // In the window's capture phase: the script and the dialogs listen further down.
  if (layers.length === 0) window.addEventListener('keydown', giveToTopLayer, true)
  layers.push(takeKey)
  return () => {
    layers.splice(layers.lastIndexOf(takeKey), 1)
    if (layers.length === 0) window.removeEventListener('keydown', giveToTopLayer, true)
  }
}

function giveToTopLayer(event: KeyboardEvent): void {
  if (!layers.at(-1)?.(event)) return
  event.preventDefault()
  event.stopImmediatePropagation()
}

const controlKeys = /^(?:Tab|Enter|Escape| |Arrow\w+|Home|End|Page\w+|Control|Shift|Alt|AltGraph|Meta)$/
/** The longer names are those of the arrows, of Delete and of others that work on words and lines. */
const textShortcuts = /^(?:[acvxyz]|[a-z]{3,})$/i

/** Takes what the focused control has no use for. Left alone, it would reach the application's menu. */
export function takeUnlessForControl(event: KeyboardEvent): boolean {
  const { key } = event
  const letter = nameLetter(event)
  const isShortcut = (event.ctrlKey || event.altKey || event.metaKey) && !event.getModifierState('AltGraph')
  // Some dialogs have texts to copy.
  if (isShortcut && letter === 'c' && getSelection()?.type === 'Range') return false
  if (!isTypedIntoText(event)) return isShortcut || !controlKeys.test(key)
  return isShortcut ? !textShortcuts.test(letter) : /^F\d+$/.test(key)
}
