/*
 * Runs offerModel against real test services that download from a toy hub, and checks its answers
 * together with the model folder, the dialog slot and the update widget. The tests share one hub,
 * one shim and one cache folder, so they depend on the reset before each test and on no download
 * outliving its own. A test holds a download by giving hub.pause a promise, acts while the dialog
 * is open, and then resolves it. Setting hub.breaksOff makes the download fail instead.
 */
import { execFileSync } from 'node:child_process'
import { existsSync, mkdtempSync, readdirSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeEach, expect, test, vi } from 'vitest'
import { startToyHub } from '../../../services/recognition/testing/toyHub'
import { createToyWhisper } from '../../../services/recognition/testing/toyWhisper'
import { startTestServices } from '../../../services/testing/startTestServices'
import { signInTo } from '../../foundation/cloud/testing/signInTo'
import {
  dialogSlot,
  onCancelInputDialog,
  onCloseInputDialog,
  showInfoDialog,
} from '../../foundation/dialogs/inWindowDialogs'
import { installNodeTestShim } from '../../foundation/testing/nodeTestShim'
import { failProgress, updateProgress } from '../../stores/progressRequests'
import { getUiOptionsState, resetProgressState } from '../../stores/useUiOptionsStore'
import { followDialogProgress } from '../dialogs/followDialogProgress'
import { offerModel } from './offerModel'

const cache = mkdtempSync(join(tmpdir(), 'offered-models-'))
/**
 * The hub must run first, because its address goes into the environment, and the environment is
 * stubbed before the services start.
 */
const hub = await startToyHub(createToyWhisper([' Bonjour']))
vi.stubEnv('XDG_CACHE_HOME', cache)
vi.stubEnv('VERBOLO_SPEECH_MODEL', '')
vi.stubEnv('HF_ENDPOINT', hub.address)
const shim = installNodeTestShim({ process: 'page' })
const services = await startTestServices()
await signInTo(services)
// No component is mounted here, so the follower is started by hand. It closes progress dialogs at
// 100 or on failure, and without it the tests about another download would pass even if
// isClosedByCaller were ignored.
followDialogProgress()

afterAll(async () => {
  await services.close()
  hub.close()
  shim.dispose()
  rmSync(cache, { recursive: true })
})

const offer = () => offerModel('foreignSpeech', 'Cancel Import', 'Import Without Waiting')
const models = join(cache, 'verbolo', 'models', 'onnx-community')
/**
 * Before the first download the folder doesn't exist, which counts as no models. The entry
 * "unfinished" is left out, so that a broken download doesn't look like an installed model.
 */
const listModels = () => (existsSync(models) ? readdirSync(models).filter(name => name !== 'unfinished') : [])

// Removing the models makes the next offer download again instead of finding what an earlier test
// left.
beforeEach(() => {
  shim.dialogs.shown.length = 0
  hub.breaksOff = false
  rmSync(models, { recursive: true, force: true })
})

test('a download that breaks off says why, and is tried again until the action can go on', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  hub.breaksOff = true
  // The unresolved promise keeps the error box open, so that the state between the failure and the
  // retry can be examined.
  const retry = Promise.withResolvers<string>()
  shim.dialogs.answerNext(retry.promise)
  const offered = offer()
  // No wait is needed: offerModel runs synchronously as far as fetchModel, which shows the widget
  // before its first await.
  expect(getUiOptionsState().updateWidgetState).toMatchObject({ show: true, updateType: 'foreignSpeech' })
  await expect.poll(() => shim.dialogs.shown).toHaveLength(1)
  expect(shim.dialogs.shown[0].message).toMatch(/^The download has failed: ./)
  expect(listModels()).toEqual([])

  hub.breaksOff = false
  retry.resolve('Retry')
  expect(await offered).toBe('continue')
  expect(listModels()).toEqual(['whisper-small'])
  expect([dialogSlot.getState().show, getUiOptionsState().updateWidgetState.show]).toEqual([false, false])
})

// The answer is the index of the button: 1 gives "cancel" and 2 gives "continue". The third button
// exists only with a continueText, and Escape has to end like Cancel, whose index is the cancelId.
test.each([
  ['Escape', 'Import Without Waiting', 'cancel'],
  ['Cancel', undefined, 'cancel'],
  ['Import Without Waiting', 'Import Without Waiting', 'continue'],
])('after a failure, %s beside "%s" answers "%s"', async (button, continueText, answer) => {
  vi.spyOn(console, 'error').mockReturnValue()
  hub.breaksOff = true
  shim.dialogs.answerNext(button === 'Escape' ? undefined : button)
  expect(await offerModel('foreignSpeech', 'Download in Background', continueText)).toBe(answer)
  const buttons = ['Retry', 'Cancel', ...(continueText ? [continueText] : [])]
  expect(shim.dialogs.shown.at(-1)).toMatchObject({ buttons, defaultId: 0 })
})

test('beneath another dialog it ends with its download, and leaves the other one', async () => {
  const offered = offer()
  // The info dialog opens while the download still runs. The installation closes its dialog by the
  // promise it got for it, not by what is on top, so this one has to remain.
  const above = showInfoDialog('Word Count')
  expect(await offered).toBe('continue')
  expect(dialogSlot.getState()).toMatchObject({ show: true, title: 'Word Count' })
  onCloseInputDialog('', true)
  expect((await above).isOk()).toBe(true)
  expect(dialogSlot.getState().show).toBe(false)
})

test.each([
  ['is complete', () => updateProgress({ progressType: 'inputDialog', value: 100 })],
  ['fails', () => failProgress('inputDialog')],
])('its dialog stays when another download %s', async (_, act) => {
  const pause = Promise.withResolvers<void>()
  hub.pause = pause.promise
  const offered = offer()
  // The download is held by the hub, so only this foreign progress could close the dialog now. The
  // follower sees it but leaves a dialog with isClosedByCaller alone.
  act()
  expect(dialogSlot.getState().show).toBe(true)
  resetProgressState('inputDialog')
  pause.resolve()
  expect(await offered).toBe('continue')
  expect([listModels(), dialogSlot.getState().show]).toEqual([['whisper-small'], false])
})

test.skipIf(process.platform === 'win32')('a download whose process is killed begins anew', async () => {
  const [pause, count] = [Promise.withResolvers<void>(), hub.requestCount]
  hub.pause = pause.promise
  const offered = offer()
  // Once the hub has been asked, the process that downloads is known to exist and can be looked
  // up.
  await expect.poll(() => hub.requestCount).toBeGreaterThan(count)
  // The one before may still be ending.
  const findProcess = ['-n', '-P', `${process.pid}`, '-f', 'fetchModel']
  // The search covers only children of the test process and matches their whole command line.
  // SIGKILL can't be handled, so the process gets no chance to report a failure itself.
  process.kill(Number(execFileSync('pgrep', findProcess, { encoding: 'utf8' })), 'SIGKILL')
  pause.resolve()
  expect(await offered).toBe('continue')
  expect(listModels()).toEqual(['whisper-small'])
})

test('a download goes on when the services have died', async () => {
  // Only the first request is rejected, and the repeated one reaches the real services.
  vi.spyOn(globalThis, 'fetch').mockRejectedValueOnce(new TypeError('network error'))
  expect(await offer()).toBe('continue')
  expect(listModels()).toEqual(['whisper-small'])
})

test('a download that fails when nobody waits for it any more is told of, and can be begun again', async () => {
  const pause = Promise.withResolvers<void>()
  hub.pause = pause.promise
  const offered = offer()
  onCloseInputDialog('continue', true)
  // This has to come before the failure: offerModel writes the notice only once its answer has
  // been given. A failure while it is awaited leads to the error box instead.
  expect(await offered).toBe('continue')
  hub.breaksOff = true
  pause.resolve()
  const text = expect.stringMatching(/^Downloading Speech Recognition has failed: ./)
  const readNotice = () => getUiOptionsState().notificationState.recognizerNotice
  await expect.poll(readNotice).toEqual({ text, model: 'foreignSpeech' })
})

test.each([
  ['continue', () => onCloseInputDialog('continue', true)],
  ['cancel', () => onCloseInputDialog('cancel', true)],
  ['cancel', onCancelInputDialog],
])('it goes on when the user answers "%s" meanwhile', async (answer, act) => {
  const offered = offer()
  act()
  expect(await offered).toBe(answer)
  // The model is there before its download is over, which the next test would join.
  await expect.poll(() => getUiOptionsState().updateWidgetState.show).toBe(false)
  expect(listModels()).toEqual(['whisper-small'])
})
