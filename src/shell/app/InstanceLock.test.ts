import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { InstanceLock, type SecondStart } from './InstanceLock'

let folder: string
let received: SecondStart[]
let locks: InstanceLock[]
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'lock-'))
  received = []
  locks = []
})
afterEach(() => {
  for (const lock of locks) lock.release()
  rmSync(folder, { recursive: true })
})

function start(name: string) {
  const lock = new InstanceLock(folder, second => received.push(second))
  locks.push(lock)
  return lock.request({ args: [name], workingFolder: '/work', data: { name } })
}

test('of many starts at once one stays, and hears of all others', async () => {
  const names = Array.from({ length: 12 }, (_, index) => `start ${index}`)
  const results = await Promise.all(names.map(start))
  expect(results.filter(Boolean)).toHaveLength(1)
  const others = names.filter((_, index) => !results[index])
  expect(received.map(({ args }) => args[0]).sort()).toEqual(others.sort())
  const [name] = others
  expect(received).toContainEqual({ args: [name], workingFolder: '/work', data: { name } })
})

test('the place is free again when the one instance has gone', async () => {
  expect(await start('first')).toBe(true)
  locks[0]!.release()
  expect(await start('second')).toBe(true)
  expect(received).toEqual([])
})

test('nobody is heard who can’t read the key', async () => {
  expect(await start('first')).toBe(true)
  writeFileSync(join(folder, 'instance-key'), 'another key')
  expect(await start('stranger')).toBe(false)
  expect(received).toEqual([])
})
