import { spawnSync } from 'node:child_process'
import { once } from 'node:events'
import { expect, onTestFinished, test } from 'vitest'
import { openTestShell } from './openTestShell'

test('a page gets its styles and scripts although the browser gives up the first requests', async () => {
  const { shell, openWindow, connectDriver, close } = await openTestShell({ debuggingPort: 0 })
  onTestFinished(close)
  const files: Record<string, [type: string, body: string]> = {
    html: ['text/html', '<link rel="stylesheet" href="part.css"><body><script src="part.js"></script>'],
    css: ['text/css', 'body { width: 7px }'],
    js: ['text/javascript', 'document.title = "It runs"'],
  }
  shell.pages.serve('/part', ({ path }) => {
    const [type, body] = files[path.split('.')[1]!]!
    return { headers: { 'content-type': type }, body }
  })
  const { shellWindow } = await openWindow({ show: false })
  const { page } = await connectDriver()
  // The page is loaded again for its script, and then still lacks its styles.
  for (const [part, times] of Object.entries({ js: 1, css: 2 }))
    await page.route(`**/part.${part}`, route => route.abort('internetdisconnected'), { times })
  await shellWindow.load(`${shell.pages.origin}/part.html`)
  const read = () => page.evaluate(() => [getComputedStyle(document.body).width, document.title])
  await expect.poll(read).toEqual(['7px', 'It runs'])
})

test('a page comes although the user has stopped it on its way', async () => {
  const { shell, openWindow, connectDriver, close } = await openTestShell({ debuggingPort: 0 })
  onTestFinished(close)
  const { shellWindow } = await openWindow({ show: false })
  const { page } = await connectDriver()
  const browser = await page.context().newCDPSession(page)
  let requests = 0
  shell.pages.serve('/held', async ({ signal }) => {
    if (++requests === 1) {
      const stopped = once(signal, 'abort')
      // What the browser makes of Escape.
      await browser.send('Page.stopLoading')
      await stopped
    }
    return { headers: { 'content-type': 'text/html' }, body: '<title>It has come</title>' }
  })
  await shellWindow.load(`${shell.pages.origin}/held`)
  // The driver learns of the new page a moment later.
  await expect.poll(() => page.title()).toBe('It has come')
})

test.skipIf(process.platform === 'win32')(
  'a page hears the answer to what it has asked, whichever of the browser’s services has been killed',
  async () => {
    const { shell, userDataFolder, openWindow, close } = await openTestShell()
    onTestFinished(close)
    const { run } = await openWindow({ show: false })
    shell.messages.handle('ask', () => {
      spawnSync('pkill', ['-KILL', '-f', '--', `--type=utility .*${userDataFolder}`])
      return 'answer'
    })
    expect(await run(() => window.shell.messenger.invoke('ask'))).toBe('answer')
  },
)
