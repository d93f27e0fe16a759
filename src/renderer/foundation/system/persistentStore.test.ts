import { afterEach, expect, test, vi } from 'vitest'
import { installNodeTestShim } from '../testing/nodeTestShim'
import { createStore } from './persistentStore'

let shim: ReturnType<typeof installNodeTestShim> | undefined
afterEach(() => shim?.dispose())

test('a client reads its store once and then answers by itself', async () => {
  shim = installNodeTestShim()
  const stored = shim.createStore('presets')
  stored.set('old', 1)
  const loads = vi.spyOn(shim.messenger, 'sendSync')
  const client = createStore('presets')
  expect([client.has('old'), client.get('old'), client.get('toString')]).toEqual([true, 1, undefined])

  const writing = client.set('new', null)
  expect([client.has('new'), client.get('new')]).toEqual([true, null])
  await writing
  await client.delete('old')
  expect(client.getAllValues()).toEqual({ new: null })
  expect(stored.getAllValues()).toEqual({ new: null })
  expect(loads.mock.calls.filter(([channel]) => channel === 'getAllStoreValues')).toHaveLength(1)

  const later = createStore('presets')
  expect(later.has('new')).toBe(true)
})

test('a store that could not be read is not taken for an empty one', () => {
  shim = installNodeTestShim()
  shim.createStore('presets').set('old', 1)
  const client = createStore('presets')
  vi.spyOn(shim.messenger, 'sendSync').mockImplementationOnce(() => {
    throw new Error('Main process is busy')
  })
  expect(() => client.get('old')).toThrow('busy')
  expect(client.get('old')).toBe(1)
})

test('a write that fails tells its caller, or the log where nobody waits for it', async () => {
  const log = vi.spyOn(console, 'error').mockReturnValue()
  shim = installNodeTestShim()
  shim.messenger.answer('setStoreValue', () => {
    throw new Error('Disk full')
  })
  const client = createStore('presets')
  await expect(client.set('key', 1)).rejects.toThrow('Disk full')
  client.set('key', 2)
  await vi.waitFor(() => expect(log).toHaveBeenCalledTimes(2))
})

test('a worker has no stores', () => {
  expect(() => createStore('presets')).toThrow('Could not create store for thread')
})
