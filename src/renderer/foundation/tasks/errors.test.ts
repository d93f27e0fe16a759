import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { installNodeTestShim } from '../testing/nodeTestShim'
import {
  getErrorFromErrorEvent,
  getErrorFromPromiseRejectionEvent,
  getErrorFromUnknown,
  rethrowIfUserCanceledError,
  UserCanceledError,
} from './errors'

let testShim: ReturnType<typeof installNodeTestShim>

beforeEach(() => {
  testShim = installNodeTestShim()
  vi.stubGlobal('Node', class {})
  vi.stubGlobal('Window', class {})
})

afterEach(() => {
  vi.unstubAllGlobals()
  testShim.dispose()
})

test('whatever was thrown becomes an error with a readable message', () => {
  const error = new Error('boom')
  const loop: Record<string, unknown> = { name: 'loop' }
  loop.self = loop
  expect(getErrorFromUnknown(error)).toBe(error)
  expect(getErrorFromUnknown('boom').message).toBe('"boom"')
  expect(getErrorFromUnknown(undefined).message).toBe('')
  expect(getErrorFromUnknown({ element: new Node() }).message).toBe('{"element":"Node"}')
  expect(getErrorFromUnknown(loop).message).toContain('[Circular')
})

test('without document classes a value is inspected', () => {
  vi.unstubAllGlobals()
  expect(getErrorFromUnknown({ code: 5 }).message).toBe('{ code: 5 }')
})

test("the page's events tell what they know", () => {
  const error = new Error('boom')
  expect(getErrorFromErrorEvent({ error })).toBe(error)
  expect(getErrorFromPromiseRejectionEvent({ reason: error })).toBe(error)
  expect(getErrorFromPromiseRejectionEvent({ reason: { status: 3 } }).message).toBe('{"status":3}')
  const { message } = getErrorFromErrorEvent({ message: 'x', colno: 0, lineno: 7 })
  expect(message).toMatch(/^Unhandled error - \{"message":"x","colno":"UNSET","lineno":7,"filename":"UNSET",/)
})

test('only the shared value and aborts count as cancelled by the user', () => {
  const abort = Object.assign(new Error('stopped'), { name: 'AbortError' })
  expect(() => rethrowIfUserCanceledError(UserCanceledError)).toThrow(UserCanceledError)
  expect(() => rethrowIfUserCanceledError(abort)).toThrow(abort)
  for (const failure of [new Error(UserCanceledError.message), 'Canceled by user', undefined]) {
    expect(() => rethrowIfUserCanceledError(failure)).not.toThrow()
  }
})
