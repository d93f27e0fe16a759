import { beforeEach, expect, test } from 'vitest'
import { createCommandBus } from '../commands/commandBus'
import { connectProcesses, everythingToArrive } from '../testing/connectedProcesses'
import { makeIPCProxy } from './ipcProxy'

interface Values {
  count: number
  names: string[]
}

let processes: ReturnType<typeof connectProcesses>
let pageBus: ReturnType<typeof createCommandBus>
let main: Values
let page: Values
const openPage = () => makeIPCProxy<Values>('test', 'settingChanged', { count: -1, names: [] }, pageBus)

beforeEach(async () => {
  processes = connectProcesses()
  pageBus = createCommandBus(() => processes.page)
  const mainBus = createCommandBus(() => processes.main)
  main = makeIPCProxy<Values>('test', 'settingChanged', { count: 0, names: ['first'] }, mainBus)
  main.count = 1
  page = openPage()
  await everythingToArrive()
  processes.crossed.length = 0
})

test('the page starts with what the main process holds, also when it is loaded again', () => {
  expect(page).toEqual({ count: 1, names: ['first'] })
  main.count = 2
  expect(openPage().count).toBe(2)
})

test.each(['page', 'main'] as const)(
  'a write in the %s process crosses once, without an echo',
  async side => {
    const [writer, reader] = side === 'page' ? [page, main] : [main, page]
    writer.count = 5
    expect(writer.count).toBe(5)
    await everythingToArrive()
    expect(reader.count).toBe(5)
    expect(processes.crossed).toEqual([[side === 'page' ? 'main' : 'page', 'settingChanged', 'count', 5]])
  },
)

test.each(['page', 'main'] as const)(
  'of two writes in one task of the %s process the last one stays',
  async side => {
    const writer = side === 'page' ? page : main
    const seen: number[] = []
    pageBus.registerHandler('settingChanged', () => seen.push(page.count))
    writer.count = 6
    writer.count = 7
    await everythingToArrive()
    expect([page.count, main.count]).toEqual([7, 7])
    // The writer's own value never jumps back while the updates are still on their way.
    if (side === 'page') expect(seen).toEqual([7, 7])
  },
)

test('only a value that is not the very same one is sent', async () => {
  page.count = 1
  page.names.push('unseen')
  expect(processes.crossed).toEqual([])
  page.names = [...page.names]
  await everythingToArrive()
  expect(main.names).toEqual(['first', 'unseen'])
})
