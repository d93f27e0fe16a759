import { beforeEach, expect, test, vi } from 'vitest'
import { connectProcesses, everythingToArrive } from '../testing/connectedProcesses'
import { createCommandBus } from './commandBus'

let processes: ReturnType<typeof connectProcesses>
let page: ReturnType<typeof createCommandBus>
let main: ReturnType<typeof createCommandBus>
let log: string[]

beforeEach(() => {
  processes = connectProcesses()
  page = createCommandBus(() => processes.page)
  main = createCommandBus(() => processes.main)
  log = []
  page.registerHandler('seek', (_event, ...args: unknown[]) => log.push(`page ${args}`))
  main.registerHandler('seek', (_event, ...args: unknown[]) => log.push(`main ${args}`))
})

test('a command of the page reaches both processes once, after the sending task', async () => {
  expect(page.sendCommand('seek', 1, true)).toBe(true)
  expect(log).toEqual([])
  await everythingToArrive()
  expect(log.sort()).toEqual(['main 1,true', 'page 1,true'])
})

test('a command of the main process runs its own handlers at once and those of every window later', async () => {
  expect(main.sendCommand('seek', 3)).toBe(true)
  expect(log).toEqual(['main 3'])
  await everythingToArrive()
  expect(log).toEqual(['main 3', 'page 3'])
})

test('a local command stays in its process and runs at once', async () => {
  page.sendLocalCommand('seek', 4)
  expect(log).toEqual(['page 4'])
  await everythingToArrive()
  expect(log).toHaveLength(1)
})

test('the gate is asked when a command is sent and again when the page delivers it', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
  const laterCallback = vi.fn(() => true)
  let isEnabled = true
  page.addIsAvailableCallback(() => isEnabled)
  page.addIsAvailableCallback(laterCallback)

  expect(page.sendCommand('seek', 5)).toBe(true)
  isEnabled = false
  await everythingToArrive()
  expect(log).toEqual(['main 5'])
  expect(warn).toHaveBeenCalledExactlyOnceWith('Ignoring disabled command: seek')

  laterCallback.mockClear()
  expect(page.sendCommand('seek', 6)).toBe(false)
  page.sendLocalCommand('seek', 7)
  expect(laterCallback).not.toHaveBeenCalled()
  page.forceSendLocalCommand('seek', 8)
  await everythingToArrive()
  expect(log).toEqual(['main 5', 'page 8'])
  warn.mockRestore()
})

test('a window that fails keeps no other receiver from the command', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
  processes.window.send = () => {
    throw new Error('gone')
  }
  expect(main.sendCommand('seek', 9)).toBe(false)
  expect(log).toEqual(['main 9'])
  warn.mockRestore()
})

test('handlers are called as often as they are registered, and may leave during a delivery', () => {
  const twice = vi.fn()
  const leaving = page.registerHandler('play', () => page.unregisterHandler('play', leaving))
  page.registerHandler('play', twice)
  page.registerHandler('play', twice)
  page.sendLocalCommand('play')
  expect(twice).toHaveBeenCalledTimes(2)
  page.unregisterHandler('play', twice)
  page.unregisterHandler('play', () => {})
  page.sendLocalCommand('play')
  expect(twice).toHaveBeenCalledTimes(3)
})

// The bus itself delivers anything. `npm run check` fails here when the compiler no longer refuses one of these lines.
test('only the compiler knows what a command carries', () => {
  // @ts-expect-error a time is a number
  page.sendLocalCommand('seek', 'tomorrow')
  // @ts-expect-error nothing but a flag can follow it
  page.sendLocalCommand('seek', 1, { no: 'sense' })
  // @ts-expect-error the handler would get a number
  page.registerHandler('seek', (_event, time: string) => time)
  // @ts-expect-error the path is missing
  page.sendLocalCommand('openFile')
  expect(log).toEqual(['page tomorrow', 'page 1,[object Object]'])
})
