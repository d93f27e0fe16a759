/*
 * Connects the page's uncaught errors, its rejected promises and its handled errors to one
 * `CrashReportClient`, whose reports go to the main process as messages. Handled errors arrive
 * through `reportErrorAsWarning`, which drops them until this code has set its reporter.
 */
import { strings } from '../../../resources/strings'
import { registerHandler } from '../../commands/commandBus'
import { numErrorStackTraceFrames } from '../../constants'
import { getPageShim } from '../../system/nodeShim'
import {
  getErrorFromErrorEvent,
  getErrorFromPromiseRejectionEvent,
  getErrorFromUnknown,
} from '../../tasks/errors'
import { auth_service_default } from '../signIn/authService'
import {
  CrashReportClient,
  crashReportChannel,
  initializedCrashReportersSearchParam,
} from './CrashReportClient'
import { setErrorAsWarningReporter } from './reportErrorAsWarning'

/** Once, when the page loads. Starts nothing unless the page's address says that the main process takes reports. */
export function startPageCrashReporter(): CrashReportClient | undefined {
  if (new URLSearchParams(location.search).get(initializedCrashReportersSearchParam) !== 'true')
    return undefined
  // The shim is looked up at delivery, inside the `try` of `forward`, so a failure there ends as a
  // console warning.
  const client = new CrashReportClient(strings.appName, report =>
    getPageShim()!.messenger.send(crashReportChannel, report),
  )
  client.addBreadcrumb('runtime')
  registerHandler('beginClosingMainWindow', () => {
    client.addBreadcrumb('runtime')
    // What breaks while everything is taken down has cost the user nothing.
    client.attributes.level = 'warning'
  })
  // Holds for errors created from now on; a stack that was already captured keeps its length.
  Error.stackTraceLimit = numErrorStackTraceFrames
  addEventListener('error', event => client.send(getErrorFromErrorEvent(event)))
  addEventListener('unhandledrejection', event => client.send(getErrorFromPromiseRejectionEvent(event)))
  setErrorAsWarningReporter(failure => {
    const error = getErrorFromUnknown(failure)
    console.warn('Reporting warning from application. Error details:', error)
    // These attributes override the client's own, and as a warning the error can still be reported
    // later as a crash.
    return client.send(error, { norvaneId: findNorvaneId(), level: 'warning' })
  })
  return client
}

function findNorvaneId(): string {
  try {
    return auth_service_default.getAuthInfo().norvaneId
  } catch (error) {
    console.warn('Error reporting norvaneId, user likely not signed in:', error)
    // Text, because attributes are strings. Without this catch, a warning raised while nobody is
    // signed in would be lost.
    return 'null'
  }
}
