import { execFileSync, spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout } from 'node:timers/promises'
import { openOwnDisplay } from '../e2e/display'
import { BrowserConnection } from '../src/shell/browser/BrowserConnection'
import { findBrowser } from '../src/shell/browser/findBrowser'
import { median, type Report } from './measuring'

const ROUNDS = 9

/** The browser keeps compiled scripts from the third use on, and only of a page that has lived for a while. */
const SESSIONS_BEFORE = 3
const SESSION = 6000

/** From the start to a window that answers: ours, and by turns the browser's own with an empty page. */
export async function run(report: Report): Promise<void> {
  execFileSync(process.execPath, ['scripts/build.mjs', '--if-changed'])
  const closeDisplay = await openOwnDisplay()
  const home = mkdtempSync(join(tmpdir(), 'verbolo-bench-'))
  try {
    for (let session = 0; session < SESSIONS_BEFORE; session++) await startApplication(home, SESSION)
    // It makes its profile.
    await startBrowser(join(home, 'bare'))
    const times: [ours: number, bare: number][] = []
    for (let round = 0; round < ROUNDS; round++) {
      times.push([await startApplication(home), await startBrowser(join(home, 'bare'))])
    }
    const [ours, bare] = ([0, 1] as const).map(side => median(times.map(pair => pair[side])))
    report('until the window answers', `${ours!.toFixed(0)} ms`, `${(bare! * 2).toFixed(0)} ms`)
    report('the same for an empty window of the browser alone', `${bare!.toFixed(0)} ms`)
  } finally {
    closeDisplay()
    rmSync(home, { recursive: true, force: true, maxRetries: 5, retryDelay: 100 })
  }
}

async function startApplication(home: string, session = 0): Promise<number> {
  const start = performance.now()
  const application = spawn(process.execPath, ['dist/main/main.js'], {
    env: { ...process.env, HOME: home, USERPROFILE: home, VERBOLO_USER_DATA: join(home, 'data') },
    stdio: ['ignore', 'ignore', 'pipe'],
  })
  const ended = once(application, 'exit')
  let output = ''
  for await (const text of application.stderr.setEncoding('utf8')) {
    output += text
    if (output.includes('The main window is ready')) break
  }
  const time = performance.now() - start
  await setTimeout(session)
  application.kill()
  await ended
  return time
}

async function startBrowser(profile: string): Promise<number> {
  const start = performance.now()
  const sandbox = process.getuid?.() === 0 ? ['--no-sandbox', '--test-type'] : []
  const options = [`--user-data-dir=${profile}`, '--no-first-run', '--password-store=basic', ...sandbox]
  const browser = new BrowserConnection(findBrowser(), [...options, '--app=data:text/html,'])
  const attached = new Promise<string>(resolve => {
    browser.on('Target.attachedToTarget', undefined, ({ sessionId }) => resolve(sessionId))
  })
  const filter = [{ type: 'page' }]
  const attaching = { autoAttach: true, waitForDebuggerOnStart: false, flatten: true, filter }
  await browser.send('Target.setAutoAttach', attaching)
  const page = await attached
  const frame = { expression: 'new Promise(resolve => requestAnimationFrame(resolve))', awaitPromise: true }
  const askForFrame = () => browser.send('Runtime.evaluate', frame, page)
  // The window starts with another page, which may end before it answers.
  await askForFrame().catch(askForFrame)
  const time = performance.now() - start
  await browser.close()
  return time
}
