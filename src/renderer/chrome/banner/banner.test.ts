import { expect, onTestFinished, test, vi } from 'vitest'
import { sendLocalCommand } from '../../foundation/commands/commandBus'
import { minuteInMilliseconds } from '../../foundation/constants'
import { Settings } from '../../foundation/settings/Settings'
import { installNodeTestShim } from '../../foundation/testing/nodeTestShim'
import { getUiOptionsState } from '../../stores/useUiOptionsStore'
import { BannerWorker } from './BannerWorker'
import { readBanner } from './readBanner'

test('a banner comes and goes with its flag, is watched more closely meanwhile, and stays closed until it changes', async () => {
  onTestFinished(installNodeTestShim().dispose)
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  Settings.deployment = { ...Settings.deployment, featureFlagUrl: 'https://flags.example/' }
  const asked = vi.spyOn(globalThis, 'fetch')
  const answer = (value: string, text?: string) =>
    asked.mockImplementation(async () =>
      Response.json({ 'banner-outage': { value, payload: text && { text } } }),
    )
  const shownAfter = async (minutes: number) => {
    await vi.advanceTimersByTimeAsync(minutes * minuteInMilliseconds)
    const { isVisible, data } = getUiOptionsState().notificationState.messagingBannerState
    return isVisible && data && (data.text ?? 'No text')
  }

  answer('off')
  const worker = new BannerWorker()
  await Promise.all([worker.start(), worker.start()])
  expect(asked).toHaveBeenCalledOnce()
  answer('on', 'Outage')
  expect([await shownAfter(29), await shownAfter(1)]).toEqual([false, 'Outage'])
  asked.mockRejectedValueOnce(new TypeError('Failed to fetch'))
  expect(await shownAfter(10)).toBe('Outage')
  sendLocalCommand('updateMessagingBanner', { isVisible: false })
  expect(await shownAfter(10)).toBe(false)
  answer('on', 'Nearly over')
  expect(await shownAfter(10)).toBe('Nearly over')
  // Without data it could not be closed.
  answer('on')
  expect(await shownAfter(10)).toBe('No text')
  answer('control')
  expect(await shownAfter(10)).toBe(false)
  answer('on', 'Again')
  expect([await shownAfter(29), await shownAfter(1)]).toEqual([false, 'Again'])
})

test.each([
  ['https://status.example/', true],
  ['mailto:help@example.org', true],
  ['status.example', false],
  ['file:///etc/passwd', false],
  ['zeredazadoziro://authcallback?code=1', false],
])('a link to %s is drawn: %s', (url, isDrawn) => {
  const { message, link } = readBanner({ text: 'Outage', link: { url, text: 'More' } })
  expect([message, link]).toEqual(['Outage', isDrawn ? { label: 'More', address: url } : undefined])
})
