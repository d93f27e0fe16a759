import { exitCode } from '../cli/exitCode'
import { registerHandler } from '../renderer/foundation/commands/commandBus'
import { secondInMilliseconds } from '../renderer/foundation/constants'
import { showFinalError } from '../renderer/foundation/dialogs/showFinalError'
import { channelFeatures } from '../renderer/foundation/settings/featureSwitches'
import { Settings } from '../renderer/foundation/settings/Settings'
import { getErrorFromUnknown } from '../renderer/foundation/tasks/errors'
import { sleep } from '../renderer/foundation/tasks/scheduling'
import { answerFailedStart } from './commandLine/answerFailedStart'
import { shell } from './preamble'

/** There may be nothing new to back up, and the user waits for the message. */
const longestBackup = secondInMilliseconds

let openReports = 0
let ending: Promise<void> | undefined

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

  openReports++
  const canGoOn = () => channelFeatures.enableDebugMode && shell.getWindows().length > 0
  if (!canGoOn()) ending ??= prepareEnd()
  Promise.resolve(ending)
    .then(showFinalError)
    .catch(failure => console.error('Unable to show an error', failure))
    .finally(() => {
      openReports--
      if (!canGoOn()) shell.app.exit(exitCode.genericError)
    })
}

/** A page that still answers backs up its project when it hears of the end, and notes where. */
async function prepareEnd() {
  const backedUp = Promise.withResolvers<void>()
  registerHandler('settingChanged', (_event, key) => key === 'workFile' && backedUp.resolve())
  Settings.isEnding = true
  if (shell.getWindows().length > 0) await Promise.race([backedUp.promise, sleep(longestBackup)])
}
