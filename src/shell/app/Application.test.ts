/*
 * Runs real Applications on a temporary folder, with process.exit mocked so that the test outlives
 * each ending. Applications opened by one test share that folder, and so compete for one place.
 */
import { execFileSync } from 'node:child_process'
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { Signal } from '../Signal'
import { Application } from './Application'

beforeEach(() => () => vi.restoreAllMocks())

function openApplications() {
  const userDataFolder = mkdtempSync(join(tmpdir(), 'application-'))
  onTestFinished(() => rmSync(userDataFolder, { recursive: true }))
  const exit = vi.spyOn(process, 'exit').mockImplementation((() => {}) as never)
  const log = { debug() {}, info() {}, warn() {}, error: vi.fn() }
  const open = () =>
    new Application({
      options: { name: 'Test', version: '1', isPackaged: false },
      userDataFolder,
      canShowWindows: false,
      log,
      start: async () => {},
      closeWindows: async () => true,
      close: async () => {},
    })
  // Application.exit only schedules the ending, hence the wait. The exit mock is shared, so each
  // call within a test needs a code of its own, or an earlier ending would satisfy it.
  const end = async (application: Application, code: number) => {
    application.exit(code)
    await vi.waitFor(() => expect(exit).toHaveBeenCalledWith(code))
  }
  return { userDataFolder, log, open, end }
}

test('a start is heard although it comes while the first one loads, and later gets its place whatever fails', async () => {
  const { log, open, end } = openApplications()
  const isHeard = vi.spyOn(Signal.prototype, 'isHeard', 'get')
  const first = open()
  expect(await first.requestSingleInstanceLock()).toBe(true)
  const second = open().requestSingleInstanceLock('early')
  // A start that arrives reads isHeard; with no listener yet it is turned away, and has to come
  // again to be heard.
  await vi.waitFor(() => expect(isHeard).toHaveBeenCalled())
  const heard = vi.fn()
  first.onSecondInstance((_args, _folder, data) => heard(data))
  expect(await second).toBe(false)
  expect(heard.mock.calls).toEqual([['early']])

  first.onQuit(() => {
    throw new Error('A file is in use')
  })
  await end(first, 1)
  expect(log.error).toHaveBeenCalledOnce()
  const third = open()
  expect(await third.requestSingleInstanceLock()).toBe(true)
  await end(third, 2)
})

test.runIf(process.platform !== 'win32')('the process ends although a file never answers', async () => {
  const { userDataFolder, open, end } = openApplications()
  const kill = vi.spyOn(process, 'kill').mockReturnValue(true)
  await end(open(), 0)
  expect(kill).not.toHaveBeenCalled()

  const pipe = join(userDataFolder, 'pipe')
  execFileSync('mkfifo', [pipe])
  const reading = readFile(pipe)
  let time = Date.now()
  // Each look at the clock adds 6 s: the deadline becomes 6 + 10 = 16, the check at 12 still
  // passes and the one at 18 gives up, provided nothing else asks the time.
  vi.spyOn(Date, 'now').mockImplementation(() => (time += 6000))
  await end(open(), 1)
  expect(kill).toHaveBeenCalledWith(process.pid, 'SIGKILL')
  // Opening the pipe for writing lets the blocked read end before the folder is removed.
  writeFileSync(pipe, '')
  await reading
})
