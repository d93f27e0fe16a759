import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import {
  failProgress,
  hideProgress,
  runWithDelayedProgressAsync,
  showBriefly,
  showExport,
  updateProgress,
} from './progressRequests'
import { getShownProgress, resetProgressState, useUiOptionsStore } from './useUiOptionsStore'

const modal = () => getShownProgress(useUiOptionsStore.getState())
const wait = (durationMs: number) => vi.advanceTimersByTimeAsync(durationMs)
const work = (durationMs: number) => () => new Promise(resolve => setTimeout(resolve, durationMs))

beforeEach(() => {
  vi.useFakeTimers()
})
afterEach(async () => {
  await vi.runAllTimersAsync()
  resetProgressState('modal')
  vi.useRealTimers()
})

test('a later request changes only what it names', () => {
  updateProgress({ message: 'Importing', canCancel: true, isVisible: true, value: 0 })
  updateProgress({ value: 40 })
  failProgress('inputDialog')
  expect(modal()).toMatchObject({
    message: 'Importing',
    canCancel: true,
    isVisible: true,
    value: 40,
    didFail: false,
  })
  expect(useUiOptionsStore.getState().progressState.inputDialog).toMatchObject({
    didFail: true,
    isVisible: false,
  })
  resetProgressState('inputDialog')
})

test('the newest request stays visible for a second', async () => {
  updateProgress({ isVisible: true })
  await wait(5000)
  updateProgress({ value: 100 })
  await wait(300)
  void hideProgress()
  await wait(690)
  expect(modal().isVisible).toBe(true)
  await wait(10)
  expect(modal().isVisible).toBe(false)
})

test('what the next operation shows outlives the end of the last one', async () => {
  updateProgress({ isVisible: true, message: 'First' })
  void hideProgress()
  await wait(500)
  updateProgress({ isVisible: true, message: 'Second' })
  await wait(2000)
  expect(modal().message).toBe('Second')
})

test('what is shown for a moment gives the modal back to long work that still runs', async () => {
  updateProgress({ isVisible: true, message: 'Transcribing', canCancel: true })
  const endSaving = showBriefly('Saving')
  const endOpening = showBriefly('Opening')
  updateProgress({ value: 40 })
  expect(modal()).toMatchObject({ message: 'Opening', canCancel: false, value: null })
  void endSaving()
  await wait(1000)
  expect(modal().message).toBe('Opening')
  void endOpening()
  expect(modal()).toMatchObject({ message: 'Transcribing', canCancel: true, value: 40 })

  const endNormalizing = showBriefly('Normalizing')
  void hideProgress()
  await wait(1000)
  expect(modal().message).toBe('Normalizing')
  void endNormalizing()
  expect(modal().isVisible).toBe(false)
})

test('an export lies beneath other work, which neither ends nor outlives its progress', async () => {
  void showBriefly('Saving')()
  const first = showExport('Writing one')
  expect(modal()).toMatchObject({ message: 'Writing one', canCancel: true })
  updateProgress({ isVisible: true, message: 'Importing', value: 10 })
  const second = showExport('Writing two')
  await wait(1000)
  first.update({ value: 40 })
  void second.hide()
  second.update({ value: 100 })
  expect(modal()).toMatchObject({ message: 'Importing', value: 10 })
  void hideProgress()
  expect(modal()).toMatchObject({ message: 'Writing one', value: 40 })
  void first.hide()
  expect(modal().isVisible).toBe(false)
})

test('what lingers makes room for other work', async () => {
  void showBriefly('Opening')()
  const endSaving = showBriefly('Saving')
  updateProgress({ isVisible: true, message: 'Importing' })
  expect(modal().message).toBe('Saving')
  void endSaving()
  updateProgress({ isVisible: true, message: 'Transcribing' })
  expect(modal().message).toBe('Transcribing')
})

test('an operation shows its modal only when it lasts', async () => {
  void runWithDelayedProgressAsync('Short', work(400))
  await wait(1500)
  expect(modal().isVisible).toBe(false)

  void runWithDelayedProgressAsync('Long', work(1200))
  await wait(1000)
  expect(modal()).toMatchObject({ isVisible: true, message: 'Long', value: null })
  await wait(900)
  expect(modal().isVisible).toBe(true)
  await wait(100)
  expect(modal().isVisible).toBe(false)
})

test('a failure passes through', async () => {
  const failure = runWithDelayedProgressAsync('Broken', () => Promise.reject(new Error('No space')))
  await expect(failure).rejects.toThrow('No space')
  await wait(1500)
  expect(modal().isVisible).toBe(false)
})
