/*
 * Drives analytics, feature flags and crash reporting through their public functions and looks at
 * what would leave the process. Web requests end in a spy on `fetch`, whose bodies `readSent`
 * decodes; crash reports end in the messenger of the node shim. `Settings` is one shared object
 * that the tests change in mid-course, so `beforeEach` sets deployment and consent anew. Timers
 * are faked, so a test must run them before it can say that nothing was sent.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { sendLocalCommand } from '../../commands/commandBus'
import { Settings } from '../../settings/Settings'
import { installNodeTestShim } from '../../testing/nodeTestShim'
import {
  clearUserId,
  getLocalSystemId,
  initAnalytics,
  installAnalyticsClient,
  sendEvent,
  setEventOrigin,
  setUserId,
} from '../analytics'
import { verbolo_analytics_default as analytics } from '../verboloAnalytics'
import { crashReportChannel } from './CrashReportClient'
import { FeatureFlagClient } from './FeatureFlagClient'
import { reportErrorAsWarning } from './reportErrorAsWarning'
import { startPageCrashReporter } from './startPageCrashReporter'

const builtIn = Settings.deployment
const withAddresses = {
  ...builtIn,
  analyticsEventUrl: 'https://events.example/',
  featureFlagUrl: 'https://flags.example/',
  analyticsLiveApiKey: 'live key',
}
const sent = vi.spyOn(globalThis, 'fetch')
/**
 * JSON drops keys that are undefined, so a body without a device id shows no `deviceId` key here.
 */
const readSent = () => sent.mock.calls.map(([, options]) => JSON.parse(String(options?.body)))
let shim: ReturnType<typeof installNodeTestShim>

beforeEach(() => {
  shim = installNodeTestShim()
  vi.useFakeTimers()
  // The page reporter registers for the page's error events. The stub drops these registrations,
  // and the tests call `client.send` themselves.
  vi.stubGlobal('addEventListener', () => {})
  // A function rather than one fixed response, because the body of a `Response` can be read just
  // once.
  sent.mockReset().mockImplementation(async () => Response.json({ flag: { value: 'on' } }))
  Object.assign(Settings, { deployment: withAddresses, shareAnalytics: true })
})
afterEach(() => {
  // The client of this test gives way to one that is taken out again.
  installAnalyticsClient({})()
  vi.clearAllTimers()
  vi.useRealTimers()
  shim.dispose()
})

test.each([{ deployment: builtIn }, { shareAnalytics: false }])('no event leaves %#', async settings => {
  Object.assign(Settings, settings)
  initAnalytics()
  // Consent that comes after `initAnalytics` doesn't bring the event out either: in the second
  // case sharing was off when analytics started.
  Settings.shareAnalytics = true
  analytics.newProject()
  await vi.runAllTimersAsync()
  expect(sent).not.toHaveBeenCalled()
})

test('events carry their origin and the user of their time, outlast an outage, and end with the consent', async () => {
  initAnalytics()
  setUserId('id-1')
  setEventOrigin('agent')
  // The caller's own 'event origin' loses against the one that was set: 'agent' arrives, not
  // 'mine'.
  sendEvent({ name: 'first', properties: { 'event origin': 'mine' } })
  setEventOrigin('app')
  clearUserId()
  analytics.toggleAnalytics({ shareAnalytics: true })
  analytics.toggleAnalytics({ shareAnalytics: false })
  Settings.shareAnalytics = false
  analytics.newProject()
  // The first request breaks and the next is answered, so the same body must show up twice and
  // nothing after it.
  sent.mockRejectedValueOnce(new TypeError('Failed to fetch'))
  await vi.runAllTimersAsync()

  const [lost, delivered, ...others] = readSent()
  expect([lost, others]).toEqual([delivered, []])
  expect(delivered).toMatchObject({
    apiKey: 'live key',
    deviceId: getLocalSystemId(),
    events: [
      {
        name: 'first',
        userId: 'id-1',
        userProperties: { platform: {} },
        properties: { 'event origin': 'agent' },
      },
      { name: 'toggled analytics', properties: { 'event origin': 'app' } },
    ],
  })
  // `toMatchObject` overlooks additional keys, so the missing user needs a check of its own.
  // `clearUserId` ran before this event.
  expect(delivered.events[1]).not.toHaveProperty('userId')
})

test('flags are asked for only where there is an address, and without a name where nothing is shared', async () => {
  const client = new FeatureFlagClient('key')
  Settings.deployment = builtIn
  await client.fetch()
  expect(client.variant('flag')).toEqual({})
  Object.assign(Settings, { deployment: withAddresses, shareAnalytics: false })
  await client.fetch()
  // A single body after two calls of `fetch` shows that the first, without an address, asked
  // nobody.
  expect([client.variant('flag'), readSent()]).toEqual([{ value: 'on' }, [{ apiKey: 'key' }]])
})

test('the page hands crash reports over only when it is told to, and while the user shares them', async () => {
  vi.stubGlobal('location', { search: '?initializeCrashReporters=false' })
  expect(startPageCrashReporter()).toBeUndefined()
  await reportErrorAsWarning(new Error('too early'))

  vi.stubGlobal('location', { search: '?initializeCrashReporters=true' })
  const client = startPageCrashReporter()!
  const thrownOn = Object.assign(new Error('handled'), { stack: undefined })
  await reportErrorAsWarning(thrownOn)
  // The same error again, now as a crash. A warning isn't remembered as the last crash, so this
  // one is reported too.
  await client.send(thrownOn)
  const crash = new Error('crash')
  await client.send(crash, { boundary: 'index' })
  // Dropped: the same error went out just before with a boundary, and this call adds no
  // attributes.
  await client.send(crash)
  sendLocalCommand('beginClosingMainWindow')
  await client.send(new Error('crash while closing'))
  Settings.shareAnalytics = false
  await reportErrorAsWarning(new Error('private'))

  // Arrays must agree in length, so four reports also mean that the repeated crash, the early
  // error and the private one are absent.
  expect(
    shim.messenger.sent.filter(([channel]) => channel === crashReportChannel).map(([, report]) => report),
  ).toMatchObject([
    {
      error: { message: 'handled', stack: 'Stack was not set' },
      attributes: { level: 'warning', norvaneId: 'null' },
    },
    { error: { message: 'handled' }, attributes: { level: 'error' } },
    { error: { message: 'crash' }, attributes: { level: 'error' } },
    { error: { message: 'crash while closing' }, attributes: { level: 'warning' } },
  ])
})
