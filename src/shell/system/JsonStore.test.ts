import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { Stores } from './Stores'

const log = { debug: vi.fn(), info: vi.fn(), warn: vi.fn(), error: vi.fn() }
let folder: string
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'stores-'))
})
afterEach(() => rmSync(folder, { recursive: true }))

test('each change is in the file when the call returns', () => {
  const store = new Stores(folder, log).open('config')
  const bounds = { x: 1, list: [null] }
  store.set('bounds', bounds)
  store.set('none', null)
  store.set('gone', 5)
  store.delete('gone')
  bounds.x = 2

  const next = new Stores(folder, log).open('config')
  expect(next.getAllValues()).toEqual({ bounds: { x: 1, list: [null] }, none: null })
  expect([next.has('none'), next.has('gone'), next.get('none'), next.get('gone')]).toEqual([
    true,
    false,
    null,
    undefined,
  ])
})

test.each(['{"a":', '', '[1]', '\0\0\0'])('a damaged file (%j) is kept aside and reported', text => {
  writeFileSync(join(folder, 'config.json'), text)
  const store = new Stores(folder, log).open('config')
  expect(store.getAllValues()).toEqual({})
  expect(log.error).toHaveBeenCalled()
  const [aside] = readdirSync(folder)
  expect(readFileSync(join(folder, aside!), 'utf8')).toBe(text)
  store.set('a', 1)
  expect(new Stores(folder, log).open('config').get('a')).toBe(1)
})

test('a copy keeps what is about to be replaced', () => {
  const store = new Stores(folder, log).open('config')
  store.set('a', 1)
  store.keepCopy()
  store.set('a', 2)
  const texts = readdirSync(folder).map(name => readFileSync(join(folder, name), 'utf8'))
  expect(texts).toEqual(['{"a":2}', '{"a":1}'])
})

test('what a full disk kept from the file reaches it later', () => {
  const stores = new Stores(folder, log)
  const store = stores.open('config')
  // Stands in the way of every write.
  const obstacle = join(folder, 'config.json.partial')
  mkdirSync(obstacle)
  expect(() => store.set('a', 1)).toThrow()
  expect(() => store.set('a', 1)).toThrow()
  stores.flush()
  rmSync(obstacle, { recursive: true })
  stores.flush()
  expect(new Stores(folder, log).open('config').get('a')).toBe(1)
})

test.each(['../config', 'a/b', ''])('a store named %j is refused', name => {
  expect(() => new Stores(folder, log).open(name)).toThrow()
})
