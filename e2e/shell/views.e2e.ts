import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, beforeAll, expect, onTestFinished, test, vi } from 'vitest'
import { hasXdotool } from '../../src/shell/testing/machine'
import { openOwnDisplay } from '../display'
import { openTestShell } from './openTestShell'
import { click, press, waitForFocus } from './userActions'

let closeDisplay: () => void
let app: Awaited<ReturnType<typeof openTestShell>>
beforeAll(async () => {
  closeDisplay = await openOwnDisplay()
  app = await openTestShell()
  await app.shell.app.whenReady()
})
afterAll(async () => {
  await app.close()
  closeDisplay()
})

const hangAtKey = `<script>
  onkeydown = () => {
    const request = new XMLHttpRequest()
    request.open('GET', '/never', false)
    request.send()
  }
</script>`

test.runIf(hasXdotool).each([
  ['never comes', '/never', false],
  ['refuses to be framed', '/refused', false],
  ['hangs once it has the keyboard', '/hangs', true],
])('Escape is heard around an outside page that %s, also after a click on it', async (_, path, takesKeys) => {
  const asked: (string | undefined)[] = []
  const outside = createServer(({ url }, response) => {
    asked.push(url)
    if (url === '/never') return
    if (url === '/refused') response.setHeader('x-frame-options', 'DENY')
    response.setHeader('content-type', 'text/html').end(hangAtKey)
  }).listen(0, '127.0.0.1')
  await new Promise(resolve => outside.once('listening', resolve))
  onTestFinished(() => {
    outside.closeAllConnections()
    outside.close()
  })

  const { shellWindow, run, title } = await app.openWindow({ width: 700, height: 500 })
  onTestFinished(() => shellWindow.destroy())
  await run(() => {
    const holder = Object.assign(document.createElement('div'), { id: 'holder', tabIndex: -1 })
    Object.assign(holder.style, { position: 'fixed', inset: '0' })
    document.body.append(holder)
    holder.addEventListener('keydown', event => {
      holder.title = event.key
    })
    holder.focus()
  })
  const id = await waitForFocus(title)
  const view = shellWindow.addView({
    holderId: 'holder',
    bounds: { x: 100, y: 100, width: 300, height: 200 },
  })
  const loading = view.load(`http://127.0.0.1:${(outside.address() as AddressInfo).port}${path}`)
  // A window that closes breaks it off.
  loading.catch(() => {})
  if (path !== '/never') await loading
  await vi.waitFor(() => expect(asked).toContain(path))

  // The browser may take a moment to see that a page has come.
  await vi.waitFor(async () => {
    await click(id, 250, 200)
    await press('a')
    if (takesKeys) expect(asked).toContain('/never')
  })
  await vi.waitFor(async () => {
    await press('Escape')
    expect(await run(() => document.getElementById('holder')!.title)).toBe('Escape')
  })
})
