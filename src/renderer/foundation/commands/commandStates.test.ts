import { afterEach, beforeEach, expect, test } from 'vitest'
import { installNodeTestShim } from '../testing/nodeTestShim'
import {
  CommandEnabler,
  calculateCommandState,
  generateCommandStateDefaults,
  getCommandState,
  isCommandEnabled,
  isCommandRole,
  isCommandVisible,
  setCommandEnabled,
  setCommandState,
  setCommandStatesOrEnabledToState,
} from './commandStates'

let shim: ReturnType<typeof installNodeTestShim>
const updates = () => shim.messenger.sent.filter(([channel]) => channel === 'commandStateChanged')

beforeEach(() => {
  shim = installNodeTestShim()
  CommandEnabler.value = generateCommandStateDefaults().value
  shim.messenger.sent.length = 0
})
afterEach(() => shim.dispose())

test('a batch of states is sent whole, and only when it changes something', () => {
  setCommandStatesOrEnabledToState(['undo', 'disabled'], ['copy', true])
  expect(updates()).toEqual([])
  setCommandStatesOrEnabledToState(['undo', false], ['undo', true], ['redo', 'role'], ['cut', undefined])
  expect(updates()).toEqual([['commandStateChanged', 'value', CommandEnabler.value]])
  expect([getCommandState('undo'), getCommandState('redo'), getCommandState('cut')]).toEqual([
    'enabled',
    'role',
    'disabled',
  ])
})

test('a single state is changed without telling the other process', () => {
  setCommandEnabled('undo', true)
  setCommandState('cut', calculateCommandState(false, true))
  setCommandState('copy', calculateCommandState(true, false))
  expect(['undo', 'cut', 'copy'].map(getCommandState)).toEqual(['enabled', 'disabled', 'hidden'])
  expect(updates()).toEqual([])
})

test.each([
  ['copy', true, true, false],
  ['undo', false, true, false],
  ['showKelvistaExportOptions', false, false, false],
  ['debugShowDiagnostics', true, true, true],
  ['nothing of the kind', true, true, true],
])('%s: enabled %s, visible %s, role %s', (name, isEnabled, isVisible, isRole) => {
  expect([isCommandEnabled(name), isCommandVisible(name), isCommandRole(name)]).toEqual([
    isEnabled,
    isVisible,
    isRole,
  ])
})
