import { beforeEach, expect, test, vi } from 'vitest'
import { registerHandler, sendLocalCommand, unregisterHandler } from '../foundation/commands/commandBus'
import {
  defaultProgressState,
  getUiOptionsState,
  resetProgressState,
  setRecordingState,
  setScriptingCursorPosition,
  setShowPropertiesPanel,
  setTranscriptionState,
  updateProgressState,
  useUiOptionsStore,
} from './useUiOptionsStore'

beforeEach(() => useUiOptionsStore.setState(useUiOptionsStore.getInitialState(), true))

test('recording closes the properties panel and ends as a whole', () => {
  setShowPropertiesPanel(true)
  setTranscriptionState('importing')
  setRecordingState('stopped')
  expect(getUiOptionsState()).toMatchObject({ showPropertiesPanel: true, transcriptionState: 'stopped' })
  setRecordingState('starting')
  expect(getUiOptionsState()).toMatchObject({ showPropertiesPanel: false, transcriptionState: 'recording' })
})

test('each kind of progress has its own state', () => {
  updateProgressState({ progressType: 'kelvistaSync', isVisible: true, value: 40 })
  updateProgressState({ message: 'Importing' })
  updateProgressState({ progressType: 'kelvistaSync', value: 50 })
  expect(getUiOptionsState().progressState).toEqual({
    kelvistaSync: { ...defaultProgressState, progressType: 'kelvistaSync', isVisible: true, value: 50 },
    modal: { ...defaultProgressState, message: 'Importing' },
    inputDialog: defaultProgressState,
  })
  resetProgressState('kelvistaSync')
  expect(getUiOptionsState().progressState.kelvistaSync).toEqual(defaultProgressState)
})

test('dialogs are counted', () => {
  for (const isShown of [true, true, false]) sendLocalCommand('setBlockingModal', isShown)
  expect(getUiOptionsState().blockingModalsVisible).toBe(1)
})

test('an update that is ready takes the place of the one that was found', () => {
  sendLocalCommand('updateAvailable')
  sendLocalCommand('showAppOfflineBar', true)
  sendLocalCommand('updateReady')
  expect(getUiOptionsState()).toMatchObject({
    updateWidgetState: { show: false },
    notificationState: { updateBannerVisible: true, offlineBannerVisible: true },
  })
  sendLocalCommand('dismissNotification')
  expect(getUiOptionsState().notificationState).toMatchObject({
    updateBannerVisible: false,
    offlineBannerVisible: false,
  })
})

test('links into the application open a tab or the effects', () => {
  sendLocalCommand('navigate', 'generateAvatar')
  sendLocalCommand('navigate', 'audioEffects')
  sendLocalCommand('navigate', 'elsewhere')
  expect(getUiOptionsState()).toMatchObject({
    createFlyoutPanelActiveTabId: 'generate-avatar',
    showPropertiesPanel: true,
  })
})

test('the cursor moves within its word, and every change refreshes the command states', () => {
  const refresh = registerHandler('refreshCommandStates', vi.fn())
  setScriptingCursorPosition({ wordIndex: 4, letterIndex: 0 })
  setScriptingCursorPosition({ letterIndex: 2 })
  expect(getUiOptionsState().scriptingCursorPosition).toEqual({ wordIndex: 4, letterIndex: 2 })
  setScriptingCursorPosition(null)
  expect(getUiOptionsState().scriptingCursorPosition).toBeNull()
  expect(refresh).toHaveBeenCalledTimes(3)
  unregisterHandler('refreshCommandStates', refresh)
})
