import { makeRequestAsync } from '../../foundation/cloud/http'
import { reportErrorAsWarning } from '../../foundation/cloud/reporting/reportErrorAsWarning'
import type { CommandHandlers } from '../../foundation/commands/commandBus'
import { Settings } from '../../foundation/settings/Settings'
import { getPageShim } from '../../foundation/system/nodeShim'

/** Nothing catches these: they show what the error handlers and the crash reports make of them. */
export const simulatedFailures: CommandHandlers = {
  debugSimulateUnhandledErrorInRenderer() {
    throw new Error('Forcing unhandled execption in Renderer')
  },
  debugSimulateUnhandledMalformedErrorInRenderer() {
    throw { errorMessage: 'Forcing malformed unhandled exception in Renderer' }
  },
  debugSimulateUnhandledPromiseRejectionInRenderer() {
    const service = Settings.deployment.perEnvironmentConfigs.accessTokenBaseUrl.dev
    void makeRequestAsync({ url: `${service}/api/v1/tokens/transcription`, method: 'POST' })
  },
  debugSimulateUnhandledMalformedPromiseRejectionInRenderer: () =>
    void Promise.reject(new Event('intentional')),
  debugSimulateWarningReport: () => reportErrorAsWarning(new Error('intentional')),
  debugSimulateCrashInRenderer: () => getPageShim()?.crash(),
}
