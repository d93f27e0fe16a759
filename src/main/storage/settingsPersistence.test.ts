import { afterAll, beforeEach, expect, test, vi } from 'vitest'
import { installNodeTestShim } from '../../renderer/foundation/testing/nodeTestShim'

const shim = installNodeTestShim({ process: 'main' })
afterAll(() => shim.dispose())

const { Settings } = await import('../../renderer/foundation/settings/Settings')
const { defaultSettings } = await import('../../renderer/foundation/settings/defaultSettings')
const { restorePersistedSettings } = await import('./settingsPersistence')
const { processCommandLineFlags } = await import('../startup/startupSwitches')
const store = shim.createStore('norvane-verbolo-config-production')

beforeEach(() => {
  Object.assign(Settings, structuredClone(defaultSettings))
  for (const key of Object.keys(store.getAllValues())) store.delete(key)
  restorePersistedSettings()
})

test('stored settings come back, later changes are stored, and a first start asks for the language', () => {
  store.set('playMode', 'loopSelection')
  store.set('commandLineArguments', ['a', 'zeredazadoziro://authcallback?code=secret'])
  store.set('recentProjects', 'talk.verbolo')
  restorePersistedSettings()
  expect(Settings).toMatchObject({
    playMode: 'loopSelection',
    commandLineArguments: ['a'],
    recentProjects: [],
    shouldPromptLanguage: true,
    lastVersionSeen: '',
  })
  Settings.transcribeOnImport = false
  Settings.headlessMode = true
  expect(store.getAllValues()).toMatchObject({ transcribeOnImport: false, shouldPromptLanguage: true })
  expect(store.has('headlessMode')).toBe(false)
})

test('of settings that hold wrong things the good ones come back, and the file is kept beside', () => {
  const keepCopy = vi.spyOn(store, 'keepCopy')
  const good = { source: 'Nguyen', replacement: 'win' }
  const replaced = {
    recentProjects: [null, 'talk.verbolo', 5],
    ttsPronunciationReplacements: [{ source: 'half' }, good, 'text'],
    outputDevices: { 0: 'Speakers', 1: null },
  }
  const dropped = {
    windowBounds: { x: 5 },
    defaultProjectDirectory: ['folder'],
    shortenPausesDefaults: {},
    volumeMeterBehavior: 'of a later version',
  }
  for (const [key, value] of Object.entries({ ...replaced, ...dropped })) store.set(key, value)

  restorePersistedSettings()
  expect(keepCopy).toHaveBeenCalledOnce()
  const kept = {
    recentProjects: ['talk.verbolo'],
    ttsPronunciationReplacements: [good],
    outputDevices: { 0: 'Speakers' },
  }
  expect([Settings, store.getAllValues()]).toMatchObject([kept, kept])
  const defaults = {
    windowBounds: null,
    defaultProjectDirectory: null,
    volumeMeterBehavior: 'micRecording',
  }
  expect(Settings).toMatchObject(defaults)
  expect(Settings.shortenPausesDefaults.upperBound).toBe(2)
  restorePersistedSettings()
  expect(keepCopy).toHaveBeenCalledOnce()
})

test('settings of a start-up switch hold for one run, each in the type that it has', () => {
  const list =
    'inputDeviceId=7,outputDeviceIndex=2,playMode=stopAtSelectionEnd,sectionBreakGapLength=7,showFPS=yes,lastVersionSeen=1.2=3'
  Settings.playMode = 'loopSelection'
  processCommandLineFlags(['--settings', list, '--nvxstage'])
  expect(Settings).toMatchObject({
    inputDeviceId: '7',
    outputDeviceIndex: 2,
    playMode: 'stopAtSelectionEnd',
    sectionBreakGapLength: 7,
    showFPS: false,
    lastVersionSeen: '1.2',
    environment: 'stage',
  })
  expect(store.get('playMode')).toBe('loopSelection')
  expect(store.has('environment')).toBe(false)
})

test.each([
  ['noSuchKey=1', 'Cannot set non-existent setting noSuchKey'],
  ['=1', 'Cannot set non-existent setting <EMPTY>'],
  ['recentProjects=a', 'Could not determine type for setting recentProjects'],
])('%s is refused, and later changes are stored again', (list, message) => {
  expect(() => processCommandLineFlags(['--settings', list])).toThrow(new Error(message))
  Settings.lastProject = list
  expect(store.get('lastProject')).toBe(list)
})

test('a setting that can’t be stored holds for this run', () => {
  vi.spyOn(store, 'set').mockImplementationOnce(() => {
    throw new Error('no space left')
  })
  Settings.lastProject = 'talk.verbolo'
  expect(Settings.lastProject).toBe('talk.verbolo')
})
