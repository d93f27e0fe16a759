/*
 * Checks the menu bar as data, without drawing it: items are looked up by their labels, their
 * click is called, and the effect is read from Settings, from the messages that the shim recorded
 * or from the menu itself. The stores behind the menu are shared by the tests, so beforeEach puts
 * back the states it names. Since find asks createTemplate again on each call, an assertion after
 * a change sees the new menu.
 */
import { afterAll, beforeEach, expect, test } from 'vitest'
import {
  CommandEnabler,
  generateCommandStateDefaults,
  setCommandStatesOrEnabledToState,
} from '../../foundation/commands/commandStates'
import { mainCommands } from '../../foundation/commands/commandTable'
import { defaultSettings } from '../../foundation/settings/defaultSettings'
import { channelFeatures, featureSwitchDefaultStates } from '../../foundation/settings/featureSwitches'
import { Settings } from '../../foundation/settings/Settings'
import { installNodeTestShim } from '../../foundation/testing/nodeTestShim'
import { FirstSelectionObservable, setFirstSelectionValues } from '../../stores/firstSelection'
import { createTemplate } from './applicationMenu'
import type { MenuItemTemplate } from './menuItems'

const shim = installNodeTestShim()
afterAll(() => shim.dispose())

beforeEach(() => {
  CommandEnabler.value = generateCommandStateDefaults().value
  Object.assign(channelFeatures, featureSwitchDefaultStates)
  const { recentProjects, playMode, inputDevices, outputDevices } = defaultSettings
  Object.assign(Settings, { recentProjects, playMode, inputDevices, outputDevices })
  FirstSelectionObservable.value = { firstSelectedWord: null, hasMoreThanOneSelectedWord: false }
  // The File menu has other items while this command is enabled, so each test starts from the
  // unlinked one.
  setCommandStatesOrEnabledToState(['terminateKelvistaSyncSession', false])
  // Emptied last, so that a message sent during the resets doesn't count for the test.
  shim.messenger.sent.length = 0
})

/** The item that these labels lead to. */
function find(...labels: string[]): MenuItemTemplate {
  // Walks down one level per label. An unknown label leaves an empty list, so the labels after it
  // aren't found either, and the error names the whole path.
  let items = createTemplate()
  let found: MenuItemTemplate | undefined
  for (const label of labels) {
    found = items.find(item => item.label === label)
    items = found?.submenu ?? []
  }
  if (!found) throw new Error(`No menu item ${labels.join(' > ')}`)
  return found
}
/**
 * Items without a label appear as their type, such as (separator).
 */
const labelsOf = (...labels: string[]) =>
  find(...labels).submenu?.map(({ label, type }) => label ?? `(${type})`) ?? []
const choose = (...labels: string[]) => find(...labels).click?.()

test('the menu stays the very same one until something in it changes', () => {
  const menu = createTemplate()
  // Assigning the value that is already there, or disabling a command that is already disabled,
  // must not count as a change.
  Settings.recentProjects = defaultSettings.recentProjects
  setCommandStatesOrEnabledToState(['undo', false])
  expect(createTemplate()).toBe(menu)
  setCommandStatesOrEnabledToState(['undo', true])
  expect(createTemplate()).not.toBe(menu)
  expect(find('Edit', 'Undo').enabled).toBe(true)
})

test("a menu item's hotkey belongs to no other command", () => {
  const withSubmenus = (items: MenuItemTemplate[]): MenuItemTemplate[] =>
    items.flatMap(item => [item, ...withSubmenus(item.submenu ?? [])])
  // Submenus are flattened so that nested items are compared too. An item without accelerator
  // finds no owner and passes; otherwise the first command with the same accelerator must be the
  // item's own.
  for (const { id, accelerator } of withSubmenus(createTemplate())) {
    const owner = Object.values(mainCommands).find(
      command => accelerator && command.accelerator === accelerator,
    )
    if (owner) expect(owner.cmd, accelerator!).toBe(id)
  }
})

test('a project that is linked to the video editor is saved and synced, or unlinked', () => {
  expect(labelsOf('File').slice(2, 6)).toEqual(['Open Project…', 'Open Recent', 'Save', 'Save As…'])
  setCommandStatesOrEnabledToState(['terminateKelvistaSyncSession', true])
  // Two other entries take the places of Save and Save As…, and the unlinking follows them.
  expect(labelsOf('File').slice(4, 7)).toEqual([
    'Save and Sync',
    'Save Unlinked Copy…',
    'Unlink from Kelvista',
  ])
})

test('recent projects are named without folder and extension, and open by their path', () => {
  // toMatchObject also compares the length of an array: without projects there is no separator,
  // just the disabled Clear Menu.
  expect(find('File', 'Open Recent').submenu).toMatchObject([{ label: 'Clear Menu', enabled: false }])
  Settings.recentProjects = ['/home/me/Talk.verbolo', '/home/me/v1.2.verbolo']
  // Only the last extension goes: v1.2.verbolo becomes v1.2.
  expect(labelsOf('File', 'Open Recent')).toEqual(['Talk', 'v1.2', '(separator)', 'Clear Menu'])
  choose('File', 'Open Recent', 'Talk')
  expect(shim.messenger.sent).toContainEqual(['openFile', '/home/me/Talk.verbolo'])
})

test('a parent opens while one of its commands can run, and hides what is hidden', () => {
  expect(find('Edit', 'Silence').enabled).toBe(false)
  setCommandStatesOrEnabledToState(['silencePauses', true])
  // The parent follows its children: silencePauses is enough to open it, while Silence Selection
  // inside stays disabled.
  expect(find('Edit', 'Silence').enabled).toBe(true)
  expect(find('Edit', 'Silence', 'Silence Selection').enabled).toBe(false)
  expect(find('File', 'Export', 'Export to Kelvista…')).toMatchObject({ visible: false, enabled: false })
  expect(find('Edit', 'Normalize Volume').enabled).toBeUndefined()
})

test('the custom word names how many words are selected', () => {
  expect(labelsOf('Edit')).not.toContain('Custom Word…')
  // An empty object will do here, since createTemplate compares the word with null and reads
  // nothing from it.
  const firstSelectedWord = {} as NonNullable<typeof FirstSelectionObservable.value.firstSelectedWord>
  setFirstSelectionValues({ firstSelectedWord, hasMoreThanOneSelectedWord: false })
  expect(labelsOf('Edit')[7]).toBe('Custom Word…')
  setFirstSelectionValues({ firstSelectedWord, hasMoreThanOneSelectedWord: true })
  expect(find('Edit', 'Combine into Custom Word…').id).toBe('promptReplaceSelection')
})

test('choosing the checked play mode goes back to the default; other groups keep their choice', () => {
  const playback = ['Settings', 'Playback Behavior']
  choose(...playback, 'Loop Selection')
  expect(find(...playback, 'Loop Selection').checked).toBe(true)
  // This one isn't checked yet, so the click selects it; the same click again finds it checked and
  // returns to the default.
  choose(...playback, 'Play Selection and Stop')
  expect(Settings.playMode).toBe('stopAtSelectionEnd')
  choose(...playback, 'Play Selection and Stop')
  expect(Settings.playMode).toBe('default')
  choose(...playback, 'Tracking')
  choose(...playback, 'Tracking')
  expect(Settings.scrollingMode).toBe('tracking')
})

test('devices are chosen by their names', () => {
  expect(labelsOf('Settings', 'Audio Input')).toEqual(['(separator)', 'Auto-Apply Noise Reduction'])
  expect(labelsOf('Settings')).not.toContain('Audio Output')
  channelFeatures.changeOutputDevices = true
  Settings.inputDevices = { mic: 'Headset' }
  // Object keys are strings, yet the message must carry the number 3. Same as System sends null
  // instead of an id.
  Settings.outputDevices = { 3: 'Loudspeaker' }
  choose('Settings', 'Audio Input', 'Headset')
  choose('Settings', 'Audio Output', 'Loudspeaker')
  choose('Settings', 'Audio Output', 'Same as System')
  expect(Settings.inputDeviceId).toBe('mic')
  const sent = shim.messenger.sent.filter(([command]) => command === 'setOutputDevice')
  expect(sent).toEqual([
    ['setOutputDevice', 3],
    ['setOutputDevice', null],
  ])
})

test('the Debug menu shows what differs from the defaults, and simulates one failure of a clone at a time', () => {
  channelFeatures.enableDebugMode = true
  // The click moves the switch from the Disabled list to the Enabled one, where its label is
  // marked as modified.
  find('Debug', 'Feature Switches', 'Disabled', 'teleprompter').click?.()
  expect(find('Debug', 'Feature Switches', 'Enabled', 'teleprompter (MODIFIED)').checked).toBe(true)

  const features = ['Debug', 'Testing Features', 'Generative Features']
  find(...features, 'Avatar Provider Status Overrides', 'did', 'Banned').click?.()
  expect(find(...features, 'Avatar Provider Status Overrides', 'did (Banned)', 'Banned').checked).toBe(true)

  // Clicks, then looks the submenu up again and returns the labels that are checked.
  const simulate = (label: string) => {
    find(...features, 'Voice Clone', label).click?.()
    return find(...features, 'Voice Clone').submenu?.flatMap(item => (item.checked ? item.label : []))
  }
  // The three clicks run in order on shared state: the second choice replaces the first, and the
  // third meets a checked item and clears it.
  expect(['Fail Submission', 'Exceed Clone Limit', 'Exceed Clone Limit'].map(simulate)).toEqual([
    ['Fail Submission'],
    ['Exceed Clone Limit'],
    [],
  ])
})
