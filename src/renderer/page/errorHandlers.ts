import { useProjectStore } from '../editor/useProjectStore'
import { sendCommand } from '../foundation/commands/commandBus'
import { secondInMilliseconds } from '../foundation/constants'
import { showFinalError } from '../foundation/dialogs/showFinalError'
import { channelFeatures } from '../foundation/settings/featureSwitches'
import { Settings } from '../foundation/settings/Settings'
import { getErrorFromErrorEvent, getErrorFromPromiseRejectionEvent } from '../foundation/tasks/errors'
import { sleep } from '../foundation/tasks/scheduling'

const longestSilence = 2 * secondInMilliseconds
const longestBackup = 10 * secondInMilliseconds

export function registerPageErrorHandlers() {
  addEventListener('error', event => {
    // No error: some sizes are told only with the next frame.
    if (event.message?.startsWith('ResizeObserver loop')) return
    void warnUncaughtErrorAndExit(getErrorFromErrorEvent(event))
  })
  addEventListener('unhandledrejection', event =>
    warnUncaughtErrorAndExit(getErrorFromPromiseRejectionEvent(event)),
  )
}

async function warnUncaughtErrorAndExit(error: Error) {
  console.error('Unhandled error occurred, application is shutting down. Error details:', error)
  const { headlessMode } = Settings
  Settings.isEnding = headlessMode || !channelFeatures.enableDebugMode
  // A disk that hangs must keep neither the message from the user nor the window open.
  const backup = backUp()
  try {
    await Promise.race([backup, sleep(longestSilence)])
    // Nobody would answer the dialog of a run without a window.
    if (!headlessMode) await showFinalError()
  } finally {
    await Promise.race([backup, sleep(longestBackup)])
    if (Settings.isEnding) sendCommand('exit', 1)
  }
}

/** The latest regular backup may be a minute old. */
async function backUp(): Promise<void> {
  try {
    await useProjectStore.getState().projectEditor?.autoSaver.backUpNow()
  } catch (error) {
    console.warn('Unable to back up the project', error)
  }
}
