import { expect, onTestFinished, test, vi } from 'vitest'
import { LoopbackServer } from './LoopbackServer'

test('refused requests don’t fill the log', async () => {
  const write = vi.fn()
  const server = new LoopbackServer('test', { debug: write, info: write, warn: write, error: write })
  const port = await server.listen()
  onTestFinished(() => server.close())
  for (let count = 0; count < 200; count++)
    expect((await fetch(`http://127.0.0.1:${port}/`)).status).toBe(403)
  expect(write).toHaveBeenCalledTimes(3)
})
