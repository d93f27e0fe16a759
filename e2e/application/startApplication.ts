import { type ChildProcess, spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { chromium, type Page } from 'playwright-core'

export interface RunningApplication {
  page: Page
  process: ChildProcess
  dataFolder: string
  /** What the process has written so far. */
  readOutput(): string
  /** Completes with the exit code. */
  ended: Promise<number | null>
  dispose(): Promise<void>
}

/**
 * Starts the built application as a user would, and connects to its main window. `dataFolder` holds the data of an
 * earlier start; without it there is a new one, which `dispose` removes.
 */
export async function startApplication(dataFolder?: string): Promise<RunningApplication> {
  const folder = dataFolder ?? mkdtempSync(join(tmpdir(), 'verbolo-window-test-'))
  const { child, ended, readOutput } = runApplication(folder)
  const page = await Promise.race([
    connectToMainWindow(folder),
    ended.then(code => {
      throw new Error(`The application ended with code ${code}.\n${readOutput()}`)
    }),
  ])
  return {
    page,
    process: child,
    dataFolder: folder,
    readOutput,
    ended,
    async dispose() {
      child.kill('SIGKILL')
      await ended
      if (!dataFolder) rmSync(folder, { recursive: true, force: true, maxRetries: 5, retryDelay: 100 })
    },
  }
}

export function runApplication(dataFolder: string, args: string[] = []) {
  const child = spawn(process.execPath, ['dist/main/main.js', ...args], {
    env: {
      ...process.env,
      // The developer's own documents, settings and programs for addresses stay as they are.
      HOME: dataFolder,
      USERPROFILE: dataFolder,
      VERBOLO_USER_DATA: dataFolder,
      VERBOLO_DEBUGGING_PORT: '0',
      VERBOLO_E2E_TESTS: 'true',
    },
  })
  let output = ''
  for (const stream of [child.stdout, child.stderr]) {
    stream.setEncoding('utf8').on('data', text => {
      output += text
    })
  }
  const ended = once(child, 'exit').then(([code]) => code as number | null)
  return { child, ended, readOutput: () => output }
}

async function connectToMainWindow(dataFolder: string): Promise<Page> {
  for (;;) {
    const port = readDebuggingPort(dataFolder)
    const browser = port && (await chromium.connectOverCDP(`http://127.0.0.1:${port}`).catch(() => undefined))
    if (browser) {
      const pages = browser.contexts().flatMap(context => context.pages())
      const page = pages.find(candidate => candidate.url().includes('/index.html'))
      if (page) {
        await page.getByRole('menubar').waitFor()
        return page
      }
      await browser.close()
    }
    await new Promise(resolve => setTimeout(resolve, 50))
  }
}

function readDebuggingPort(dataFolder: string): string | undefined {
  try {
    return readFileSync(join(dataFolder, 'Browser', 'DevToolsActivePort'), 'utf8').split('\n')[0]
  } catch {
    return undefined
  }
}
