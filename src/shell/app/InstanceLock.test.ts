import { once } from 'node:events'
import { mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { connect, createServer } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { getAddress, InstanceLock, type SecondStart } from './InstanceLock'

let folder: string
let received: SecondStart[]
let locks: InstanceLock[]
let isEnding: boolean
beforeEach(() => {
  isEnding = false
  folder = mkdtempSync(join(tmpdir(), 'lock-'))
  received = []
  locks = []
})
afterEach(() => {
  for (const lock of locks) lock.release()
  rmSync(folder, { recursive: true })
})

function start(name: string) {
  const lock = new InstanceLock(folder, second => !isEnding && received.push(second) > 0)
  locks.push(lock)
  return lock.request({ args: [name], workingFolder: '/work', data: { name } })
}

const readSecret = () => readFileSync(join(folder, 'instance-key'), 'utf8')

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

test('a start waits for an instance that is ending', async () => {
  await start('first')
  isEnding = true
  const second = start('second')
  setTimeout(() => locks[0]!.release(), 200)
  expect(await second).toBe(true)
})

test.each([
  ['guesses', `${JSON.stringify({ secret: 'a guess', start: { args: [] } })}\n`],
  ['asks no text', '{"question":5}\n'],
  ['gives no text', '{"secret":{"toString":5},"start":{}}\n'],
  ['never comes to an end', 'a'.repeat(1000)],
])('nobody is heard who doesn’t know the secret and %s', async (_what, text) => {
  await start('first')
  const socket = connect(getAddress(readSecret()))
  socket.write(text)
  await once(socket.resume(), 'close')
  expect(received).toEqual([])
})

test('a stranger in the place of the instance learns nothing of a start', async () => {
  await start('first')
  locks[0]!.release()
  let heard = ''
  const stranger = createServer(socket =>
    socket.on('data', data => {
      heard += data
      socket.write('welcome')
    }),
  )
  await once(stranger.listen(getAddress(readSecret())), 'listening')
  await expect(start('second')).rejects.toThrow()
  expect(heard).toContain('question')
  expect(heard).not.toContain(readSecret())
  expect(heard).not.toContain('second')
  stranger.close()
})
