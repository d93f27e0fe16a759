import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { installNodeTestShim } from '../testing/nodeTestShim'

let shim: ReturnType<typeof installNodeTestShim>
let dialogs: typeof import('./nativeDialogs')

async function startProcess(process: 'page' | 'main') {
  vi.resetModules()
  shim = installNodeTestShim({ process })
  dialogs = await import('./nativeDialogs')
}

beforeEach(() => startProcess('page'))
afterEach(() => shim.dispose())

const blockingModals = () =>
  shim.messenger.sent.filter(([command]) => command === 'setBlockingModal').map(([, isShown]) => isShown)

test('a dialog counts as open until it has its answer, or has failed', async () => {
  const box = dialogs.showMessageBox({ message: 'Sure?', buttons: ['Yes', 'No'] })
  expect(blockingModals()).toEqual([true])
  await expect(box).rejects.toThrow('Nobody answers')
  expect(blockingModals()).toEqual([true, false])
})

test('the same error shows one box to all who report it', async () => {
  let press = (_button: string) => {}
  const pressed = new Promise<string>(resolve => {
    press = resolve
  })
  shim.dialogs.answerNext(pressed)
  const reports = [dialogs.showErrorDialog('Disk full'), dialogs.showErrorDialog('Disk full')]
  shim.dialogs.answerNext('OK')
  await dialogs.showErrorDialog('Disk full', 'Recording')
  press('OK')
  expect(await Promise.all(reports)).toEqual([{ response: 0 }, { response: 0 }])
  expect(shim.dialogs.shown).toHaveLength(2)

  shim.dialogs.answerNext('OK')
  await dialogs.showErrorDialog('Disk full')
  expect(shim.dialogs.shown).toHaveLength(3)
})

test('the ready-made boxes offer the way out that they are for', async () => {
  shim.dialogs.answerNext('Exit')
  expect(await dialogs.showRetryDialog('No network')).toBe(false)
  shim.dialogs.answerNext('Go on')
  expect(await dialogs.showRetryOrContinueDialog('No network', 'Verbolo', 'Go on')).toBe('continue')
  shim.dialogs.answerNext('Select Folder')
  expect(await dialogs.showSelectFolderOrQuitDialog('No folder', 'Quit')).toBe(true)
  expect(shim.dialogs.shown).toMatchObject([
    { buttons: ['Retry', 'Exit'], defaultId: 0 },
    { buttons: ['Retry', 'Go on'], defaultId: 0 },
    { buttons: ['Quit', 'Select Folder'], defaultId: 1 },
  ])
})

test('an abort closes the newest box that is still open', async () => {
  shim.dispose()
  await startProcess('main')
  dialogs.registerDialogHandlers()
  const unanswered = new Promise<string>(() => {})
  const options = { message: 'Sure?', buttons: ['Yes', 'No'], cancelId: 1 }
  for (let box = 1; box <= 3; box++) shim.dialogs.answerNext(unanswered)
  const [oldest, newer, newest] = [1, 2, 3].map(() => dialogs.showMessageBox(options))
  const abortFromPage = () => shim.messenger.mainMessages.emit('abort-message-box', null)
  abortFromPage()
  abortFromPage()
  expect(await Promise.all([newer, newest])).toEqual([{ response: 1 }, { response: 1 }])
  abortFromPage()
  expect(await oldest).toEqual({ response: 1 })
  abortFromPage()
})
