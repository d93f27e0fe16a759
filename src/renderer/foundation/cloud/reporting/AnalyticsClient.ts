import { timeoutableFetch } from '../http'

export interface AnalyticsEvent {
  name: string
  properties: Readonly<Record<string, string | number | boolean | readonly string[] | undefined>>
}

/** What carries the events to the analytics service. */
export interface AnalyticsClient {
  track(event: AnalyticsEvent): void
  setUserId(userId: string): void
  /** Sets one property of the user. */
  identify(key: string, value: object): void
  /** Forgets the user. */
  reset(): void
}

const gatherMilliseconds = 1000
const retryMilliseconds = 60_000
/** While the service can't be reached, the oldest events make way. */
const maxWaitingEvents = 500
/** The browser sends only a small body for a page that is closing. */
const maxEventsInRequest = 50

/** Posts `{ apiKey, deviceId, events }`; each event carries its time and the user as they were then. */
export class HttpAnalyticsClient implements AnalyticsClient {
  private readonly url: string
  private readonly sender: { apiKey: string; deviceId: string }
  private user: { userId?: string; userProperties?: object } = {}
  private waiting: object[] = []
  private timer: ReturnType<typeof setTimeout> | undefined

  constructor(url: string, apiKey: string, deviceId: string) {
    this.url = url
    this.sender = { apiKey, deviceId }
  }

  track(event: AnalyticsEvent) {
    this.enqueue([...this.waiting, { ...event, ...this.user, time: Date.now() }], gatherMilliseconds)
  }

  setUserId(userId: string) {
    this.user = { ...this.user, userId }
  }

  identify(key: string, value: object) {
    this.user = { ...this.user, userProperties: { ...this.user.userProperties, [key]: value } }
  }

  reset() {
    this.user = {}
  }

  /** Sends what waits. Events that the service refuses are dropped; those that didn't reach it are tried again. */
  async flush(): Promise<void> {
    clearTimeout(this.timer)
    this.timer = undefined
    while (this.waiting.length > 0) {
      const events = this.waiting.splice(0, maxEventsInRequest)
      const response = await timeoutableFetch(this.url, {
        method: 'POST',
        headers: { 'Content-Type': 'application/json' },
        body: JSON.stringify({ ...this.sender, events }),
        keepalive: true,
      }).catch(() => undefined)
      if (!response || response.status >= 500)
        return this.enqueue([...events, ...this.waiting], retryMilliseconds)
    }
  }

  private enqueue(events: object[], delay: number) {
    this.waiting = events.slice(-maxWaitingEvents)
    this.timer ??= setTimeout(() => this.flush(), delay)
  }
}
