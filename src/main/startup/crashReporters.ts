import { existsSync, rmSync, writeFileSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import { basename, join } from 'node:path'
import { app_info_default } from '../../renderer/foundation/appInfo'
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
import { logFiles, shell } from '../preamble'
import { readStartupShareAnalytics } from '../storage/settingsPersistence'

let client: CrashReportClient | undefined

/** False where the user shares nothing, or the deployment takes no reports. */
export function registerCrashReporters(): boolean {
  Error.stackTraceLimit = numErrorStackTraceFrames
  setErrorAsWarningReporter(async error => client?.send(getErrorFromUnknown(error), { level: 'warning' }))
  return initializeMainCrashReporter()
}

/** Submits the reports of both processes. */
function initializeMainCrashReporter(): boolean {
  const url = Settings.deployment.crashReportUrl
  if (!url || !readStartupShareAnalytics()) return false
  console.log('Register crash reporters')
  const reports = new CrashReportClient(strings.appName, report => submit(url, report))
  reports.attributes.processType = 'main'
  client = reports
  process.on('uncaughtException', reportCrash)
  process.on('unhandledRejection', reportCrash)
  shell.messages.on(crashReportChannel, (_event, report: CrashReport) => reports.forward(report))
  reportCrashOfLastRun()
  return true
}

export const reportCrash = (error: unknown) => void client?.send(getErrorFromUnknown(error))

export const reportMessageAsWarning = (message: string) =>
  void client?.send(new Error(message), { level: 'warning', errorType: 'log' })

/** A process that the system ends can tell nobody. It leaves this mark, and the logs hold its last lines. */
function reportCrashOfLastRun() {
  const mark = join(shell.system.getPath('userData'), 'Running')
  if (existsSync(mark)) reportCrash(new Error('The last run of the main process ended abruptly'))
  try {
    writeFileSync(mark, '')
    shell.app.onQuit(() => rmSync(mark, { force: true }))
  } catch (error) {
    console.warn('A crash of this process won’t be reported', error)
  }
}

async function submit(url: string, report: CrashReport): Promise<void> {
  const { name: productName, version, channel } = app_info_default
  const product = {
    productName,
    companyName: strings.companyName,
    platform: process.platform,
    version,
    channel,
  }
  const attachments = await Promise.all(Object.values(logFiles).map(readEndOfLog))
  const body = { ...report, attributes: { ...product, ...report.attributes }, attachments }
  await makeRequestAsync({ url, method: 'POST', json: true, body, suppressErrorLogging: true }, false).catch(
    () => {
      // The address may hold a key, and the errors of a request quote it.
      throw new Error('The service didn’t take it')
    },
  )
}

const attachedCharacters = 200_000

const readEndOfLog = async (file: string) => ({
  name: basename(file),
  text: (await readFile(file, 'utf8').catch(() => '')).slice(-attachedCharacters),
})
