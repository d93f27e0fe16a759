import { expect, onTestFinished, test, vi } from 'vitest'
import { OnDemand } from './OnDemand'

test('it is loaded once, stays while anybody works with it, and is loaded again after idling or a failure', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  let count = 0
  const load = vi.fn(async () => ++count).mockRejectedValueOnce(new Error('No model'))
  const unload = vi.fn()
  const model = new OnDemand(load, unload, 1000)
  const use = () => model.use(number => number)
  await expect(use()).rejects.toThrow('No model')

  const longWork = Promise.withResolvers<void>()
  const working = model.use(() => longWork.promise)
  expect(await use()).toBe(1)
  await vi.advanceTimersByTimeAsync(5000)
  longWork.resolve()
  await working
  await vi.advanceTimersByTimeAsync(999)
  expect(unload).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(1)
  expect(unload.mock.calls).toEqual([[1]])
  expect(await use()).toBe(2)
})

test('one that is retired goes when its last user has finished', async () => {
  const unload = vi.fn()
  const model = new OnDemand(async () => 1, unload)
  const longWork = Promise.withResolvers<void>()
  const working = [model.use(() => longWork.promise), model.use(() => {})]
  await working[1]
  model.retire()
  expect(unload).not.toHaveBeenCalled()
  longWork.resolve()
  await expect.poll(() => unload.mock.calls).toEqual([[1]])
})
