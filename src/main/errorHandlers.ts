import { exitCode } from '../cli/exitCode'
import { showErrorDialog } from '../renderer/foundation/dialogs/nativeDialogs'
import { channelFeatures } from '../renderer/foundation/settings/featureSwitches'
import { Settings } from '../renderer/foundation/settings/Settings'
import { getErrorFromUnknown } from '../renderer/foundation/tasks/errors'
import { strings } from '../renderer/resources/strings'
import { answerFailedStart } from './commandLine/answerFailedStart'
import { shell } from './preamble'

let openReports = 0

/** The application ends when the user has read why, even where no other window is left. */
export const isReportingError = () => openReports > 0

/** An error that nobody expected ends the application, but not before the user has read why. */
export function registerProcessErrorHandlers() {
  process.on('uncaughtException', reportThenExit)
  process.on('unhandledRejection', (reason, promise) => {
    console.error('Unhandled Rejection at:', promise, 'reason:', reason)
    const error = getErrorFromUnknown(reason)
    // The browser's own errors refuse a plain write.
    Object.defineProperty(error, 'name', { value: `Unhandled Promise Rejection: ${error.name}` })
    reportThenExit(error)
  })
}

export function reportThenExit(error: Error) {
  console.error('Uncaught Exception', error)
  // Nobody would see the dialog of a run without a window, and whoever started it would wait for ever.
  if (Settings.headlessMode) {
    answerFailedStart(error)
    return shell.app.exit(exitCode.genericError)
  }

  const { unexpectedError, unexpectedErrorTitle } = strings.errorMessage
  openReports++
  showErrorDialog(unexpectedError, unexpectedErrorTitle)
    .catch(failure => console.error('Unable to show an error', failure))
    .finally(() => {
      openReports--
      const canGoOn = channelFeatures.enableDebugMode && shell.getWindows().length > 0
      if (!canGoOn) shell.app.exit(exitCode.genericError)
    })
}
