import { expect, test } from 'vitest'
import { formatAccelerator, matchesAccelerator, type PressedKey } from './accelerators'

const press = (key: string, code: string, held = ''): PressedKey => ({
  key,
  code,
  control: held.includes('c'),
  alt: held.includes('a'),
  shift: held.includes('s'),
  meta: held.includes('m'),
})

test.each([
  ['CmdOrCtrl+S', press('s', 'KeyS', 'c'), true],
  ['CmdOrCtrl+S', press('S', 'KeyS', 'cs'), false],
  ['CmdOrCtrl+Shift+S', press('S', 'KeyS', 'cs'), true],
  ['CmdOrCtrl+comma', press(',', 'Comma', 'c'), true],
  ['CmdOrCtrl+/', press('/', 'Slash', 'c'), true],
  ['CmdOrCtrl+/', press('/', 'Digit7', 'cs'), true],
  ['CmdOrCtrl+/', press('?', 'Slash', 'cs'), false],
  ['CmdOrCtrl++', press('+', 'BracketRight', 'c'), true],
  ['DELETE', press('Delete', 'Delete'), true],
  ['CmdOrCtrl+DELETE', press('Delete', 'Delete'), false],
  ['F11', press('F11', 'F11'), true],
  ['Alt+T', press('†', 'KeyT', 'a'), true],
  // A Russian keyboard, and a French one whose A and Q have changed places.
  ['CmdOrCtrl+Z', press('я', 'KeyZ', 'c'), true],
  ['CmdOrCtrl+A', press('a', 'KeyQ', 'c'), true],
  ['CmdOrCtrl+Q', press('a', 'KeyQ', 'c'), false],
])('%s with %o: %s', (accelerator, key, expected) => {
  expect(matchesAccelerator(accelerator, key)).toBe(expected)
})

test.each([
  ['CmdOrCtrl+Shift+S', 'Ctrl+Shift+S'],
  ['CmdOrCtrl+DELETE', 'Ctrl+Del'],
  ['CmdOrCtrl+comma', 'Ctrl+,'],
  ['CmdOrCtrl++', 'Ctrl++'],
  ['Alt+UP', 'Alt+Up'],
  ['SPACE', 'Space'],
  ['F11', 'F11'],
])('a menu shows %s as %s', (accelerator, text) => {
  expect(formatAccelerator(accelerator)).toBe(text)
})
