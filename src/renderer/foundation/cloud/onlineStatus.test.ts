/*
 * Drives the connection check with fake timers and a failing `fetch`, and gathers what the offline
 * bar is told.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { registerHandler } from '../commands/commandBus'
import { attemptConnect, isOnline } from './onlineStatus'

test('any service that answers counts; without one it tries ten times more, and again after a success', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const offlineBar: boolean[] = []
  registerHandler('showAppOfflineBar', (_event, isShown: boolean) => offlineBar.push(isShown))
  const sent = vi.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('Failed to fetch'))

  for (const _ of [1, 2]) {
    expect(await attemptConnect()).toBe(false)
    await vi.runAllTimersAsync()
    // One direct check and ten repeats make 11.
    expect([isOnline(), offlineBar.splice(0)]).toEqual([false, Array(11).fill(true)])

    // The 500 doesn't count as reached, so the second address is asked, and its 404 does. The
    // second round proves that this success resets the count of repeats.
    sent.mockResolvedValueOnce(new Response(null, { status: 500 }))
    sent.mockResolvedValueOnce(new Response(null, { status: 404 }))
    expect([await attemptConnect(), isOnline(), offlineBar.splice(0)]).toEqual([true, true, [false]])
  }
})
