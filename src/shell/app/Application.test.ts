import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { Signal } from '../Signal'
import { Application } from './Application'

test('a start is heard although it comes while the first one loads, and later gets its place whatever fails', async () => {
  const userDataFolder = mkdtempSync(join(tmpdir(), 'application-'))
  onTestFinished(() => {
    vi.restoreAllMocks()
    rmSync(userDataFolder, { recursive: true })
  })
  const exit = vi.spyOn(process, 'exit').mockImplementation((() => {}) as never)
  const isHeard = vi.spyOn(Signal.prototype, 'isHeard', 'get')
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
  const end = async (application: Application, code: number) => {
    application.exit(code)
    await vi.waitFor(() => expect(exit).toHaveBeenCalledWith(code))
  }

  const first = open()
  expect(await first.requestSingleInstanceLock()).toBe(true)
  const second = open().requestSingleInstanceLock('early')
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
