import { makeRequestAsync } from '../../renderer/foundation/cloud/http'
import {
  type CrashReport,
  CrashReportClient,
  crashReportChannel,
} from '../../renderer/foundation/cloud/reporting/CrashReportClient'
import { setErrorAsWarningReporter } from '../../renderer/foundation/cloud/reporting/reportErrorAsWarning'
import { numErrorStackTraceFrames } from '../../renderer/foundation/constants'
import { Settings } from '../../renderer/foundation/settings/Settings'
import { getErrorFromUnknown } from '../../renderer/foundation/tasks/errors'
import { strings } from '../../renderer/resources/strings'
import { shell } from '../preamble'
import { readStartupShareAnalytics } from '../storage/settingsPersistence'

/** Submits the reports of both processes. False where the user shares nothing, or the deployment takes none. */
export function registerCrashReporters(): boolean {
  const url = Settings.deployment.crashReportUrl
  if (!url || !readStartupShareAnalytics()) return false
  console.log('Register crash reporters')
  // The address may hold a key, and the errors of a request quote it.
  const submit = (body: CrashReport) =>
    makeRequestAsync({ url, method: 'POST', json: true, body, suppressErrorLogging: true }, false).catch(
      () => {
        throw new Error('The service didn’t take it')
      },
    )
  const client = new CrashReportClient(strings.appName, submit)
  Error.stackTraceLimit = numErrorStackTraceFrames
  process.on('uncaughtException', error => client.send(getErrorFromUnknown(error)))
  process.on('unhandledRejection', reason => client.send(getErrorFromUnknown(reason)))
  shell.messages.on(crashReportChannel, (_event, report: CrashReport) => client.forward(report))
  setErrorAsWarningReporter(error => client.send(getErrorFromUnknown(error), { level: 'warning' }))
  return true
}
