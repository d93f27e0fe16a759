import { isMac } from '../../foundation/system/nodeShim'
import type { ScriptCommandId } from './scriptCommands'

type KeyCommandId = Exclude<ScriptCommandId, 'paste'>
type Keystroke = Pick<KeyboardEvent, 'key' | 'code' | 'ctrlKey' | 'altKey' | 'shiftKey' | 'metaKey'>

/** By `getKeystrokeMapKey`. Cut, copy, paste and select all come through the command table. */
function makeKeystrokeMap(): Readonly<Record<string, KeyCommandId>> {
  const word = isMac ? 'Alt+' : 'Ctrl+'
  return {
    Backspace: 'backspace',
    Delete: 'delete',
    Enter: 'enter',
    'Shift+Enter': 'enter',
    Space: 'space',
    'Shift+Space': 'space',
    ArrowLeft: 'arrowMoveLeft',
    ArrowRight: 'arrowMoveRight',
    ArrowUp: 'arrowMoveUp',
    ArrowDown: 'arrowMoveDown',
    'Shift+ArrowLeft': 'arrowSelectLeft',
    'Shift+ArrowRight': 'arrowSelectRight',
    'Shift+ArrowUp': 'arrowSelectUp',
    'Shift+ArrowDown': 'arrowSelectDown',
    [`${word}ArrowLeft`]: 'arrowMoveWordLeft',
    [`${word}ArrowRight`]: 'arrowMoveWordRight',
    [`${word}ArrowUp`]: 'arrowMoveWordUp',
    [`${word}ArrowDown`]: 'arrowMoveWordDown',
    [`${word}Shift+ArrowLeft`]: 'arrowSelectWordLeft',
    [`${word}Shift+ArrowRight`]: 'arrowSelectWordRight',
    [`${word}Shift+ArrowUp`]: 'arrowSelectWordUp',
    [`${word}Shift+ArrowDown`]: 'arrowSelectWordDown',
    ...(isMac && {
      'Meta+ArrowLeft': 'arrowMoveLineLeft',
      'Meta+ArrowRight': 'arrowMoveLineRight',
      'Meta+Shift+ArrowLeft': 'arrowSelectLineLeft',
      'Meta+Shift+ArrowRight': 'arrowSelectLineRight',
      // Other systems put accent and letter together themselves.
      'Alt+Dead.KeyE': 'acuteAccent',
      'Alt+Dead.Backquote': 'graveAccent',
      'Alt+Dead.KeyI': 'circumflexAccent',
      'Alt+Dead.KeyN': 'tilde',
      'Alt+Dead.KeyU': 'umlaut',
    }),
    PageUp: 'pageUp',
    PageDown: 'pageDown',
    'Shift+PageUp': 'pageUpSelect',
    'Shift+PageDown': 'pageDownSelect',
    Home: 'home',
    End: 'end',
  }
}

const keystrokeMap = makeKeystrokeMap()

export function getCommandIdFromKeyboardEvent(event: Keystroke): KeyCommandId | undefined {
  return keystrokeMap[getKeystrokeMapKey(event)]
}

/** The modifiers and what the key does. Of dead keys, only the place tells which accent they type. */
function getKeystrokeMapKey({ key, code, ctrlKey, altKey, shiftKey, metaKey }: Keystroke): string {
  const modifiers = `${ctrlKey ? 'Ctrl+' : ''}${altKey ? 'Alt+' : ''}${metaKey ? 'Meta+' : ''}${shiftKey ? 'Shift+' : ''}`
  const name = key === ' ' ? 'Space' : key
  return modifiers + (key === 'Dead' ? `Dead.${code}` : name)
}

/** AltGr reports itself as Ctrl and Alt, but it types characters. */
export function isTypedCharacter(
  event: Keystroke & Partial<Pick<KeyboardEvent, 'getModifierState'>>,
): boolean {
  const isAltGraph = (event.ctrlKey && event.altKey) || !!event.getModifierState?.('AltGraph')
  const isShortcut = event.metaKey || (event.ctrlKey && !isAltGraph)
  return /^\P{Cc}$/u.test(event.key) && !isShortcut
}
