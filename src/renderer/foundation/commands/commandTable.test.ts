import { expect, test } from 'vitest'
import { firstHotKey, getToolTip, mainCommands, sendableCommands, toCommands } from './commandTable'
import { createHotkeyProperties, formatHotKey } from './hotkeys'

test('a hotkey has a form for the page and one for menus', () => {
  expect(
    createHotkeyProperties({ key: 'Del', modifier: true }, { key: 'backspace', modifier: true }),
  ).toEqual({
    keys: ['mod+del', 'mod+backspace'],
    accelerator: 'CmdOrCtrl+DELETE',
  })
  expect(createHotkeyProperties({ key: 'f', shift: true, alt: true, modifier: true })).toEqual({
    keys: ['mod+alt+shift+f'],
    accelerator: 'CmdOrCtrl+Alt+Shift+F',
  })
  expect(formatHotKey('mod+/')).toBe('Ctrl + /')
})

test('a tooltip names the best hotkey that there is', () => {
  expect(getToolTip('record', 'toggleRecording')).toBe('Record voice narration (Ctrl + R)')
  expect(getToolTip('play')).toBe('Play')
  expect(getToolTip('toggleWaveform', 'play')).toBe('Show/hide waveform editor (Ctrl + 2)')
  expect(getToolTip('togglePlayPause')).toBe('togglePlayPause (Space)')
  expect(firstHotKey('play')).toBeNull()
})

test('every command is called by its own name, and only those of the main table have a state', () => {
  for (const [name, { cmd, initialState }] of Object.entries(sendableCommands)) {
    expect(cmd).toBe(name)
    expect(initialState !== undefined).toBe(name in mainCommands)
  }
  const misnamed = { first: { cmd: 'other', main: 'First' } }
  expect(toCommands(misnamed)).toEqual({ first: { cmd: 'first', main: 'First' } })
})

test('no command takes the hotkey of another', () => {
  const hotkeys = Object.values(mainCommands).flatMap(({ cmd, keys = [] }) => keys.map(key => ({ key, cmd })))
  const shared = hotkeys.filter(({ key }) => hotkeys.filter(other => other.key === key).length > 1)
  // One of them only shows the key: the other one turns the editing on and off.
  expect(shared).toEqual([
    { key: 'mod+shift+t', cmd: 'disableEditWordBoundary' },
    { key: 'mod+shift+t', cmd: 'toggleEditWordBoundary' },
  ])
})
