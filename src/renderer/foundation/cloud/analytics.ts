import { Settings } from '../settings/Settings'

export interface AnalyticsEvent {
  name: string
  properties: Readonly<Record<string, string | number | boolean | readonly string[]>>
}

/** What carries the events to the analytics service. */
export interface AnalyticsClient {
  track(event: AnalyticsEvent): void
}

let client: AnalyticsClient | undefined

/** Reports how the application is used, when the user shares that and a client is installed. Never fails. */
export function sendEvent(event: AnalyticsEvent): void {
  if (Settings.shareAnalytics) client?.track(event)
}

/** The returned function takes the client out again. */
export function installAnalyticsClient(newClient: AnalyticsClient): () => void {
  client = newClient
  return () => {
    if (client === newClient) client = undefined
  }
}
