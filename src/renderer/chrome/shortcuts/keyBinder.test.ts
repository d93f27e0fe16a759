/*
 * Checks the names getKeyStrings gives to key presses on several keyboard layouts.
 */
import { expect, test } from 'vitest'
import { getKeyStrings } from './keyBinder'

/**
 * Makes just the parts of an event that the naming reads; modifiers are words in one string, such
 * as "ctrl shift".
 */
const press = (key: string, code: string, modifiers = '', isAltGraph = false) =>
  getKeyStrings({
    key,
    code,
    ctrlKey: modifiers.includes('ctrl'),
    altKey: modifiers.includes('alt'),
    shiftKey: modifiers.includes('shift'),
    metaKey: modifiers.includes('meta'),
    isComposing: false,
    getModifierState: () => isAltGraph,
  })

// The order of the names matters, because bindKeys takes the first one that has a binding. An
// empty list means that the press can't match any shortcut.
test.each([
  ['Z', 'KeyZ', 'ctrl shift', ['mod+shift+z']],
  ['Delete', 'Delete', '', ['del']],
  [' ', 'Space', '', ['space']],
  ['ArrowLeft', 'ArrowLeft', 'shift', ['shift+left']],
  [',', 'KeyM', 'ctrl', ['mod+,']],
  // French: the digits need Shift, but their keys are known by place.
  ['é', 'Digit2', 'ctrl', ['mod+é', 'mod+2']],
  ['.', 'Comma', 'ctrl shift', ['mod+shift+.', 'mod+.']],
  // Russian
  ['я', 'KeyZ', 'ctrl', ['mod+я', 'mod+z']],
  // Dvorak: what the key types counts, not its place.
  [';', 'KeyZ', 'ctrl', ['mod+;']],
  ['z', 'KeyZ', 'meta', []],
])('%s (%s) with "%s" is called %j', (key, code, modifiers, names) => {
  expect(press(key, code, modifiers)).toEqual(names)
})

// Ctrl and Alt are both set here, so only the AltGraph state tells this press from a real
// shortcut.
test('AltGr types characters and is no shortcut', () => {
  expect(press('f', 'KeyF', 'ctrl alt', true)).toEqual([])
})
