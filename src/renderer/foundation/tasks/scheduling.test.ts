import { afterEach, expect, test, vi } from 'vitest'
import { debounceToAnimationFrame, debounceToIdleCallback } from './scheduling'

afterEach(() => vi.unstubAllGlobals())

test('of several calls with one key only the last runs', () => {
  const pending = new Map<number, () => void>()
  const request = (callback: () => void) => {
    const handle = pending.size + 1
    pending.set(handle, callback)
    return handle
  }
  const cancel = (handle: number) => pending.set(handle, () => {})
  vi.stubGlobal('requestAnimationFrame', request)
  vi.stubGlobal('cancelAnimationFrame', cancel)
  vi.stubGlobal('requestIdleCallback', request)
  vi.stubGlobal('cancelIdleCallback', cancel)

  const ran: string[] = []
  for (const call of ['1', '2', '3']) {
    debounceToAnimationFrame('scroll', () => ran.push(`frame ${call}`))
    debounceToIdleCallback('scroll', () => ran.push(`idle ${call}`))
  }
  debounceToAnimationFrame('zoom', () => ran.push('zoom'))
  for (const callback of pending.values()) callback()
  expect(ran).toEqual(['frame 3', 'idle 3', 'zoom'])
})
