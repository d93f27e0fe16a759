import { afterAll, expect, test, vi } from 'vitest'
import { installNodeTestShim } from '../../renderer/foundation/testing/nodeTestShim'

const shim = installNodeTestShim({ process: 'main' })
afterAll(() => shim.dispose())

const { Settings } = await import('../../renderer/foundation/settings/Settings')
const { restorePersistedSettings } = await import('./settingsPersistence')
const { processCommandLineFlags } = await import('../startup/startupSwitches')
const store = shim.createStore('norvane-verbolo-config-production')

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

test('settings of a start-up switch hold for one run, each in the type that it has', () => {
  const list =
    'inputDeviceId=7,outputDeviceIndex=2,playMode=stopAtSelectionEnd,sectionBreakGapLength=7,showFPS=yes,lastVersionSeen=1.2=3'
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
