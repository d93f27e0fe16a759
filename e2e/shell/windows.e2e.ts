import { afterAll, beforeAll, expect, test } from 'vitest'
import { openTestShell } from './openTestShell'

let app: Awaited<ReturnType<typeof openTestShell>>
beforeAll(async () => {
  app = await openTestShell()
})
afterAll(() => app.close())

test('a page and the main process exchange messages of all three kinds', async () => {
  const { shell } = app
  const { shellWindow, run } = await app.openWindow({ width: 900, height: 600 })
  shell.messages.handle('echo', (_event, ...args) => args)
  shell.messages.handleSync('echo', (_event, ...args) => args)
  const values = await run(async () => {
    const { messenger } = window.shell
    const sent = [1, undefined, { when: new Date(5), bytes: new Uint8Array([1, 2]) }]
    return [messenger.sendSync('echo', ...sent), await messenger.invoke('echo', ...sent)]
  })
  const expected = [1, undefined, { when: new Date(5), bytes: new Uint8Array([1, 2]) }]
  expect(values).toEqual([expected, expected])
  shellWindow.destroy()
})
