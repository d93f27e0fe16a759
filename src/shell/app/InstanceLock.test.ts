/*
 * Runs real InstanceLocks on one temporary folder within one process. The receiver of each lock
 * notes arriving starts in a shared list, which the tests compare with what the requests return.
 * Two helpers set the harder scenes: one leaves a record that nobody answers for, the other puts a
 * foreign server at an address.
 */
import { once } from 'node:events'
import { chmodSync, cpSync, mkdirSync, mkdtempSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { connect, createServer, type Socket } from 'node:net'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { afterEach, beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest'
import { InstanceLock, type SecondStart } from './InstanceLock'
import { readRecord } from './instanceRecord'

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
  vi.unstubAllEnvs()
  // Some tests have released a lock already, so release must bear a second call, and also a call
  // on a lock that never got the place.
  for (const lock of locks) lock.release()
  rmSync(folder, { recursive: true })
})

function start(name: string) {
  // push returns the new length, at least 1, so the answer is !isEnding alone; a refused start is
  // noted all the same.
  const lock = new InstanceLock(folder, second => received.push(second) > 0 && !isEnding)
  locks.push(lock)
  return lock.request({ args: [name], workingFolder: '/work', data: { name } })
}

/** Leaves the record of an instance that no longer listens. */
async function startAndKill() {
  await start('killed')
  const record = readRecord(folder)!
  const [place, copy] = [join(folder, 'instance'), join(folder, 'copy')]
  cpSync(place, copy, { recursive: true })
  // Index 0 is the killed instance only while the test has started nothing before it.
  locks[0]!.release()
  cpSync(copy, place, { recursive: true })
  return record
}

async function listenAsStranger(address: string, mode: number, serve: (socket: Socket) => void) {
  if (process.platform !== 'win32') {
    mkdirSync(dirname(address))
    chmodSync(dirname(address), mode)
    onTestFinished(() => rmSync(dirname(address), { recursive: true, force: true }))
  }
  const stranger = createServer(serve)
  await once(stranger.listen(address), 'listening')
  onTestFinished(() => void stranger.close())
}

test.each([
  ['for the first time', () => {}],
  ['after a crash', startAndKill],
  ['after a power cut', async () => writeFileSync(join(folder, 'instance', (await startAndKill()).name), '')],
])('of many starts at once %s one stays, and hears of all others', async (_when, prepare) => {
  await prepare()
  const names = Array.from({ length: 12 }, (_, index) => `start ${index}`)
  const results = await Promise.all(names.map(start))
  expect(results.filter(Boolean)).toHaveLength(1)
  const others = names.filter((_, index) => !results[index])
  // Of 12 starts 11 must be noted, once each: the sorted lists differ if one is missing or comes
  // twice.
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
  // Waiting for the first refusal makes sure that the second start has to ask again. It may be
  // noted several times, hence no exact list.
  await vi.waitFor(() => expect(received).not.toEqual([]))
  locks[0]!.release()
  expect(await second).toBe(true)
})

test.each([
  ['guesses', `${JSON.stringify({ secret: 'a guess', start: { args: [] } })}\n`],
  ['asks no text', '{"question":5}\n'],
  ['gives no text', '{"secret":{"toString":5},"start":{}}\n'],
  ['never comes to an end', 'a'.repeat(1000)],
])('nobody is heard who doesn’t know the secret and %s', async (_what, text) => {
  await start('first')
  const socket = connect(readRecord(folder)!.address)
  socket.write(text)
  // resume discards what is sent back, as unread data would hold up 'close'. The lock has to hang
  // up by itself, even after 1000 characters without a line end.
  await once(socket.resume(), 'close')
  expect(received).toEqual([])
})

test('a stranger at the address of a killed instance learns nothing of a start, and doesn’t keep it out', async () => {
  const { address, secret } = await startAndKill()
  let heard = ''
  // Mode 0o700 lets the start get as far as its question; in a folder with 0o755 it would not even
  // connect.
  await listenAsStranger(address, 0o700, socket =>
    socket.on('data', data => {
      heard += data
      socket.write('welcome')
    }),
  )
  expect(await start('second')).toBe(true)
  expect(heard).toContain('question')
  expect(heard).not.toContain(secret)
  expect(heard).not.toContain('second')
})

describe.runIf(process.platform !== 'win32')('where sockets are files', () => {
  test('a socket in a folder that is open to others is not even asked', async () => {
    const staySilent = vi.fn()
    await listenAsStranger((await startAndKill()).address, 0o755, staySilent)
    expect(await start('second')).toBe(true)
    expect(staySilent).not.toHaveBeenCalled()
  })

  test('only this user reaches the socket, however long the usual folders are and whichever a start is given', async () => {
    // These are 60 characters but 120 bytes in UTF-8, more than the roughly 100 bytes that a Unix
    // socket address can hold.
    const long = join(folder, 'ä'.repeat(60))
    mkdirSync(long)
    for (const name of ['XDG_RUNTIME_DIR', 'TMPDIR']) vi.stubEnv(name, long)
    expect(await start('first')).toBe(true)
    const { address } = readRecord(folder)!
    expect(statSync(address).isSocket()).toBe(true)
    expect(statSync(dirname(address)).mode & 0o777).toBe(0o700)
    // The second start sees other folders in its environment than the first did, and must still
    // reach it.
    vi.unstubAllEnvs()
    expect(await start('second')).toBe(false)
  })
})
