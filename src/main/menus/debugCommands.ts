import { registerHandlers } from '../../renderer/foundation/commands/commandBus'
import { showErrorDialog } from '../../renderer/foundation/dialogs/nativeDialogs'
import { channelFeatures } from '../../renderer/foundation/settings/featureSwitches'
import { strings } from '../../renderer/resources/strings'
import {
  showSampleProgressWindow,
  simulateDownloadProgressWindow,
  simulateInAppUpdate,
} from '../updates/updateSimulations'

/** What the Debug menu asks of the main process. */
export function registerDebugCommands() {
  registerHandlers({
    debugErrorDialogMain: () =>
      void showErrorDialog(strings.debug.errorDialogMessage, strings.debug.errorDialogTitle),
    debugShowDownloadProgress: (_event, hasProgress) =>
      hasProgress ? simulateDownloadProgressWindow() : showSampleProgressWindow(),
    debugInAppUpdate: simulateInAppUpdate,
  })
  if (!channelFeatures.enableDebugMode) return
  registerHandlers({
    debugSimulateUnhandledErrorInMain() {
      setImmediate(() => {
        throw new Error('Simulated unhandled error in the main process')
      })
    },
    debugSimulateCrashInMain: () => process.abort(),
  })
}
