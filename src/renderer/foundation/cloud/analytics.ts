import { app_info_default } from '../appInfo'
import { Settings } from '../settings/Settings'
import { type FileVersion, getNodeShimForCurrentThread } from '../system/nodeShim'
import { createStore, type PersistentStore, StaticSettings } from '../system/persistentStore'
import { type AnalyticsClient, type AnalyticsEvent, HttpAnalyticsClient } from './reporting/AnalyticsClient'

export type { AnalyticsEvent }

export const EVENT_ORIGINS = { APP: 'app', AGENT: 'agent' } as const
type EventOrigin = (typeof EVENT_ORIGINS)[keyof typeof EVENT_ORIGINS]

let client: Partial<AnalyticsClient> | undefined
let eventOrigin: EventOrigin = EVENT_ORIGINS.APP
let identityStore: PersistentStore | undefined

const getClient = () => (Settings.shareAnalytics ? client : undefined)

/** Once, when the page loads. Without the user's consent, or an address in the deployment, nothing is ever sent. */
export function initAnalytics(): void {
  const url = Settings.deployment.analyticsEventUrl
  if (!Settings.shareAnalytics || !url) return
  const httpClient = new HttpAnalyticsClient(url, getAnalyticsKey(), getLocalSystemId())
  addEventListener('pagehide', () => httpClient.flush())
  installAnalyticsClient(httpClient)
}

/** Follows the release channel, not the cloud environment. */
export function getAnalyticsKey(): string {
  const { analyticsLiveApiKey = '', analyticsDevApiKey = '' } = Settings.deployment
  return ['beta', 'production'].includes(app_info_default.channel) ? analyticsLiveApiKey : analyticsDevApiKey
}

/** The returned function takes the client out again. */
export function installAnalyticsClient(newClient: Partial<AnalyticsClient>): () => void {
  client = newClient
  return () => {
    if (client === newClient) client = undefined
  }
}

/** Reports how the application is used, when the user shares that. Never fails. */
export function sendEvent({ name, properties: given }: AnalyticsEvent): void {
  if (!Settings.shareAnalytics) return
  const properties = { ...given, 'event origin': eventOrigin }
  if (Settings.debugPrintAnalyticsToConsole) console.debug('Analytics event:', name, properties)
  client?.track?.({ name, properties })
}

/** Tells a person at the window from a run of the command line. */
export function setEventOrigin(origin: EventOrigin): void {
  eventOrigin = origin
}

export function setUserId(norvaneId: string): void {
  getClient()?.setUserId?.(norvaneId)
  getClient()?.identify?.('platform', { ...getNodeShimForCurrentThread().os.info() })
}

/** Also while nothing is shared: once that is turned on again, events must not carry the name of who has left. */
export const clearUserId = (): void => client?.reset?.()

export function setKelvistaVersion(found: FileVersion | null | undefined): void {
  const version = found ? `${found.major}.${found.minor}.${found.patch}` : ''
  getClient()?.identify?.('kelvista installed', { state: Boolean(found), version })
}

/** The same at every start of this user on this computer. */
export function getLocalSystemId(): string {
  identityStore ??= createStore(StaticSettings.userAnalyticsFileName)
  const stored = identityStore.get('client-id')
  if (stored) return String(stored)
  const id = getNodeShimForCurrentThread().crypto.randomUUID()
  identityStore.set('client-id', id)
  return id
}
