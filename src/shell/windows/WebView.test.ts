import { EventEmitter } from 'node:events'
import { setImmediate } from 'node:timers/promises'
import { expect, onTestFinished, test, vi } from 'vitest'
import { WebView } from './WebView'

test('a frame that is closed while it is being set up is no unhandled error', async () => {
  const unhandled = vi.fn()
  process.on('unhandledRejection', unhandled)
  onTestFinished(() => void process.off('unhandledRejection', unhandled))
  const events = new EventEmitter()
  const closedFrame = { on() {}, send: () => Promise.reject(new Error('The page has been closed.')) }
  const page = {
    on: events.on.bind(events),
    async run() {},
    send: async () => ({ result: {}, node: { frameId: 'frame' } }),
    openSession: () => closedFrame,
  }
  await new WebView(Promise.resolve(page as never), {}, () => {}).load('https://example.com')
  expect(events.emit('Target.attachedToTarget', { targetInfo: { targetId: 'frame' } })).toBe(true)
  await setImmediate()
  expect(unhandled).not.toHaveBeenCalled()
})
