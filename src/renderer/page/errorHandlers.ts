import { sendCommand } from '../foundation/commands/commandBus'
import { showErrorDialog } from '../foundation/dialogs/nativeDialogs'
import { channelFeatures } from '../foundation/settings/featureSwitches'
import { Settings } from '../foundation/settings/Settings'
import { getErrorFromErrorEvent, getErrorFromPromiseRejectionEvent } from '../foundation/tasks/errors'
import { strings } from '../resources/strings'

export function registerPageErrorHandlers() {
  addEventListener('error', event => warnUncaughtErrorAndExit(getErrorFromErrorEvent(event)))
  addEventListener('unhandledrejection', event =>
    warnUncaughtErrorAndExit(getErrorFromPromiseRejectionEvent(event)),
  )
}

async function warnUncaughtErrorAndExit(error: Error) {
  console.error('Unhandled error occurred, application is shutting down. Error details:', error)
  const { unexpectedError, unexpectedErrorTitle } = strings.errorMessage
  const { headlessMode } = Settings
  try {
    // Nobody would answer the dialog of a run without a window.
    if (!headlessMode) await showErrorDialog(unexpectedError, unexpectedErrorTitle)
  } finally {
    if (headlessMode || !channelFeatures.enableDebugMode) sendCommand('exit', 1)
  }
}
