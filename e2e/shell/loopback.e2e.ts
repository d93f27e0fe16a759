import { createServer, request } from 'node:http'
import { connect } from 'node:net'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { WebSocket } from 'ws'
import { openTestShell } from './openTestShell'

let app: Awaited<ReturnType<typeof openTestShell>>
let port: number
let cookie: string

beforeAll(async () => {
  app = await openTestShell()
  const { run } = await app.openWindow({ show: false })
  // What the page's own requests look like to the server.
  app.shell.pages.serve('/headers', ({ headers }) => ({ body: JSON.stringify(headers) }))
  const headers = await run(async () => (await fetch('/headers')).json())
  cookie = headers.cookie
  port = await app.getPort()
})
afterAll(() => app.close())

const host = 'shelltest.localhost'
const origin = `http://${host}`
const own = () => ({ host, origin, cookie })
const foreign: [string, () => Record<string, string>][] = [
  ['without the secret', () => ({ host, origin })],
  ['with a wrong secret', () => ({ host, origin, cookie: `shell=${'A'.repeat(43)}` })],
  ['with another host name', () => ({ ...own(), host: 'localhost' })],
  ['with the port in the host name', () => ({ ...own(), host: `127.0.0.1:${port}` })],
  ['from another origin', () => ({ ...own(), origin: 'http://example.com' })],
  ['from a page without an origin', () => ({ ...own(), origin: 'null' })],
]

function ask(path: string, headers: Record<string, string>, method = 'GET') {
  return new Promise<{ status?: number; text: string }>((resolve, reject) => {
    const sent = request({ host: '127.0.0.1', port, path, method, headers }, response => {
      let text = ''
      response.on('data', data => {
        text += data
      })
      response.on('end', () => resolve({ status: response.statusCode, text }))
    })
    sent.on('error', reject)
    sent.end()
  })
}

function openSocket(headers: Record<string, string>) {
  return new Promise<'open' | 'refused'>(resolve => {
    const socket = new WebSocket(`ws://127.0.0.1:${port}/.shell/socket?window=1&document=x`, { headers })
    socket.on('open', () => {
      resolve('open')
      socket.close()
    })
    socket.on('error', () => resolve('refused'))
  })
}

test.each(foreign)('a request %s gets nothing', async (_name, headers) => {
  const nothing = { status: 403, text: '' }
  expect(await ask('/', headers())).toEqual(nothing)
  expect(await ask('/index.html', headers())).toEqual(nothing)
  expect(await ask('/.shell/sync?window=1', headers(), 'POST')).toEqual(nothing)
  expect(await openSocket(headers())).toBe('refused')
})

test('nonsense at the door does no harm', async () => {
  const knocks = [
    'GET // HTTP/1.1\r\n\r\n',
    'GET // HTTP/1.1\r\nUpgrade: x\r\nConnection: upgrade\r\n\r\n',
    '\0\0\r\n\r\n',
  ]
  for (const text of knocks) {
    const socket = connect(port, '127.0.0.1', () => socket.write(text))
    socket.on('error', () => {}).resume()
    await new Promise(resolve => socket.once('close', resolve))
  }
  expect((await ask('/', own())).text).toContain('Shell test')
})

test('the own page gets its answers, and its scripts never see the secret', async () => {
  expect((await ask('/', own())).text).toContain('Shell test')
  expect(await openSocket(own())).toBe('open')
  expect(await openSocket({ host, cookie })).toBe('refused')
  const { run } = await app.openWindow({ show: false })
  expect(await run(() => document.cookie)).toBe('')
})

test('an outside page in a view gets its address and its script, but nothing from us', async () => {
  const seen: Record<string, unknown>[] = []
  const outside = createServer(({ headers, url }, response) => {
    seen.push({ url, pragma: headers.pragma })
    if (url === '/never') return
    response.setHeader('content-type', 'text/html')
    response.end(`<script>
      fetch('${origin}/', { mode: 'no-cors', credentials: 'include' }).catch(() => {})
      open('mailto:nobody@example.com')
      postMessage('close ' + typeof shellViewSend)
    </script>`)
  }).listen(0, '127.0.0.1')
  await new Promise(resolve => outside.once('listening', resolve))
  const { port: outsidePort } = outside.address() as { port: number }

  const { shellWindow, run } = await app.openWindow({ width: 800, height: 600 })
  const view = shellWindow.addView({
    bounds: { x: 10, y: 20, width: 300, height: 200 },
    script: `addEventListener('message', event => send({ said: event.data, shell: typeof shellPageHost }))`,
  })
  const message = new Promise(resolve => view.onMessage(resolve))
  const openWithoutClick = vi.fn()
  view.onNewWindow(openWithoutClick)
  await view.load(`http://127.0.0.1:${outsidePort}/page`, { pragma: 'no-cache' })
  expect(await message).toEqual({ said: 'close undefined', shell: 'undefined' })
  expect(openWithoutClick).not.toHaveBeenCalled()
  expect(seen).toContainEqual({ url: '/page', pragma: 'no-cache' })
  const place = () => {
    const { x, y, width, height } = document.querySelector('iframe')!.getBoundingClientRect()
    return { x, y, width, height }
  }
  view.setBounds({ x: 5, y: 6, width: 100, height: 90 })
  await vi.waitFor(async () => expect(await run(place)).toEqual({ x: 5, y: 6, width: 100, height: 90 }))
  view.remove()
  expect(shellWindow.views).toEqual([])

  const slowView = shellWindow.addView()
  const loading = slowView.load(`http://127.0.0.1:${outsidePort}/never`, { pragma: 'no-cache' })
  await vi.waitFor(() => expect(seen).toContainEqual({ url: '/never', pragma: 'no-cache' }))
  slowView.remove()
  await loading
  outside.close()
})
