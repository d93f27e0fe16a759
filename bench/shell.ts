import { execFileSync } from 'node:child_process'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { openOwnDisplay } from '../e2e/display'
import { openShell } from '../src/shell/openShell'
import { median, type Report } from './measuring'

const oneWindow = '--open-one-window'
const position = process.argv.indexOf(oneWindow)
if (position >= 0) await openOneWindow(process.argv[position + 1]!)

/** What the shell adds, whatever the application does: a window with a small page, and messages with it. */
export async function run(report: Report): Promise<void> {
  const closeDisplay = await openOwnDisplay()
  const folder = mkdtempSync(join(tmpdir(), 'shell-bench-'))
  try {
    const times = Array.from({ length: 10 }, () =>
      Number(execFileSync(process.execPath, [fileURLToPath(import.meta.url), oneWindow, folder])),
    )
    report('from the start to a small page that answers', `${median(times.slice(1)).toFixed(0)} ms`)
    await measureMessages(report)
  } finally {
    closeDisplay()
    rmSync(folder, { recursive: true, force: true, maxRetries: 5 })
  }
}

async function openOneWindow(userDataFolder: string) {
  const log = { ...console, debug() {} }
  const shell = openShell({ name: 'Bench', version: '1', id: 'bench', isPackaged: true, userDataFolder, log })
  shell.pages.serve('/', () => ({ headers: { 'content-type': 'text/html' }, body: '<!doctype html>Hello' }))
  await shell.app.requestSingleInstanceLock()
  await shell.app.whenReady({ width: 900, height: 600 })
  await shell.createWindow({ width: 900, height: 600 }).load(`${shell.pages.origin}/`)
  process.stdout.write(String(Date.now() - performance.timeOrigin))
  shell.app.exit()
}

async function measureMessages(report: Report) {
  // Brings the bundler, which the process that opens one window must not load.
  const { openTestShell } = await import('../e2e/shell/openTestShell')
  const { shell, openWindow, close } = await openTestShell()
  shell.messages.handle('echo', (_event, value) => value)
  shell.messages.handleSync('echo', (_event, value) => value)
  const { run: runInPage } = await openWindow()
  const [request, empty, synchronous, large] = await runInPage(async () => {
    const { messenger } = window.shell
    const measure = async (count: number, ask: () => unknown) => {
      const start = performance.now()
      for (let index = 0; index < count; index++) await ask()
      return (performance.now() - start) / count
    }
    const askForNothing = () => {
      const request = new XMLHttpRequest()
      request.open('GET', '/.shell/blank', false)
      request.send()
    }
    const bytes = new Uint8Array(8e6)
    return [
      await measure(500, () => messenger.invoke('echo', 'text')),
      await measure(100, askForNothing),
      await measure(100, () => messenger.sendSync('echo', 'text')),
      await measure(5, () => messenger.invoke('echo', bytes)),
    ]
  })
  await close()
  report('a request and its answer', `${request!.toFixed(2)} ms`)
  const ratio = `${(synchronous! / empty!).toFixed(2)} (${synchronous!.toFixed(1)} : ${empty!.toFixed(1)} ms)`
  report('a synchronous request, against an empty one', ratio, '1.5 times')
  report('8 MB to the main process and back', `${large!.toFixed(0)} ms`, '160 ms')
}
