import { app_info_default } from '../../appInfo'
import { Settings } from '../../settings/Settings'

export interface CrashReport {
  application: string
  version: string
  /** Milliseconds since 1970. */
  time: number
  error: { name: string; message: string; stack: string }
  /** `level` is "error" or "warning". */
  attributes: Record<string, string>
  /** What happened before, oldest first. */
  breadcrumbs: { message: string; time: number }[]
}

/** By this message a page hands its reports to the main process, which alone submits them. */
export const crashReportChannel = 'crash-report'

/** The query parameter of a page's address that is "true" when the main process takes reports. */
export const initializedCrashReportersSearchParam = 'initializeCrashReporters'

/** Makes the reports of one process. None leaves it while the user doesn't share analytics. */
export class CrashReportClient {
  /** Added to every report. */
  readonly attributes: Record<string, string> = { level: 'error' }
  private readonly breadcrumbs: CrashReport['breadcrumbs'] = []
  private lastCrash: Error | undefined
  private readonly application: string
  private readonly deliver: (report: CrashReport) => unknown

  constructor(application: string, deliver: (report: CrashReport) => unknown) {
    this.application = application
    this.deliver = deliver
  }

  addBreadcrumb(message: string) {
    this.breadcrumbs.push({ message, time: Date.now() })
  }

  /** Never fails. */
  async send(error: Error, attributes?: Record<string, string>): Promise<void> {
    // A view's failure reaches its boundary and then the page's handler.
    if (this.lastCrash === error && !attributes) return
    // An error that was a warning at first may still be thrown on and end the application.
    if (attributes?.level !== 'warning') this.lastCrash = error
    const { name, message, stack } = error
    await this.forward({
      application: this.application,
      version: app_info_default.version,
      time: Date.now(),
      error: { name, message, stack: stack || 'Stack was not set' },
      attributes: { ...this.attributes, ...attributes },
      breadcrumbs: [...this.breadcrumbs],
    })
  }

  /** For a report that another process has made. Never fails. */
  async forward(report: CrashReport): Promise<void> {
    try {
      if (Settings.shareAnalytics) await this.deliver(report)
    } catch (error) {
      console.warn('Unable to send a crash report', error)
    }
  }
}
