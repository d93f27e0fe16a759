import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { sendLocalCommand } from '../commands/commandBus'
import { neverCanceled, RegisteredCancelToken, raceWithCancellationToken } from './cancellation'
import { UserCanceledError } from './errors'

beforeEach(() => {
  vi.spyOn(console, 'info').mockReturnValue()
})
afterEach(() => vi.restoreAllMocks())

const forever = new Promise<never>(() => {})

test('one "cancel" ends every running operation', async () => {
  const cleanUp = vi.fn()
  const running = [1, 2].map(() =>
    RegisteredCancelToken.with(token => raceWithCancellationToken(forever, cleanUp, token)),
  )
  sendLocalCommand('cancel')
  for (const operation of running) await expect(operation).rejects.toBe(UserCanceledError)
  expect(cleanUp).toHaveBeenCalledTimes(2)
})

test('after its operation a token is no longer cancelled', async () => {
  let kept = neverCanceled
  const result = await RegisteredCancelToken.with(async token => {
    kept = token
    return 'done'
  })
  const failing = RegisteredCancelToken.with(() => Promise.reject(new Error('boom')))
  await expect(failing).rejects.toThrow('boom')
  sendLocalCommand('cancel')
  expect([result, kept.aborted]).toEqual(['done', false])
  expect(console.info).not.toHaveBeenCalled()
})

test('who finished first is not cleaned up behind', async () => {
  const source = new AbortController()
  const cleanUp = vi.fn()
  expect(await raceWithCancellationToken(Promise.resolve(5), cleanUp, source.signal)).toBe(5)
  source.abort()
  expect(cleanUp).not.toHaveBeenCalled()
  await expect(raceWithCancellationToken(forever, cleanUp, source.signal)).rejects.toBe(UserCanceledError)
  expect(cleanUp).toHaveBeenCalledTimes(1)
})
