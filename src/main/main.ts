// What needs the preamble as it loads (settings, switches, commands) must be imported with `import()` here: the
// bundler may put it into a file that runs earlier.
import { setImmediate } from 'node:timers/promises'
import { CLI_HOST_FLAG } from '../cli/actionCatalog'
import { exitCode } from '../cli/exitCode'
import { hasCliArguments } from '../cli/parseArguments'
import { getMessage } from '../cli/response'
import { isCommandLineOn, printHelp } from './commandLine/help'
import { shell } from './preamble'

const hiddenInstance =
  'Verbolo already runs, but without a display, so its window can’t open. "verbolo --quit" ends it, and gives up its unsaved work.'

/** The program's entry: it prints its help, drives a running instance, or becomes the application. */
async function mainProcessEntry(args: readonly string[]) {
  if (args.includes('--help') && isCommandLineOn()) return shell.app.exit(await printHelp())
  if (hasCliArguments(args) && !args.includes(CLI_HOST_FLAG)) return shell.app.exit(await runClient(args))

  const wantsWindow = !args.includes(CLI_HOST_FLAG)
  if (wantsWindow && args.length > 2) {
    const { judgeStart } = await import('./commandLine/judgeStart')
    const advice = judgeStart(args)
    if (advice) process.stderr.write(`${advice.message}\n`)
    if (advice?.isRefused) return shell.app.exit(exitCode.invalidArguments)
  }

  if (await shell.app.requestSingleInstanceLock()) {
    // The browser takes longest to start: the rest of the application loads only when it is on its way.
    if (shell.app.canShowWindows) shell.app.whenReady().catch(() => {})
    await setImmediate()
    try {
      const { initializeApp } = await import('./initializeApp')
      await initializeApp()
    } catch (error) {
      console.error('Error in initialize', error)
      throw error
    }
  } else if (wantsWindow && shell.app.canShowWindows && !shell.app.otherInstanceShowsWindows) {
    console.error(hiddenInstance)
    shell.app.exit(exitCode.genericError)
  } else {
    console.warn('Detected running instance. Quitting.')
    shell.app.exit(exitCode.ok)
  }
}

async function runClient(args: readonly string[]): Promise<number> {
  try {
    const { runCliHost } = await import('./commandLine/runCliHost')
    return await runCliHost(args)
  } catch (error) {
    process.stderr.write(`Verbolo CLI failed.\n${getMessage(error)}\n`)
    return exitCode.genericError
  }
}

await mainProcessEntry(process.argv)
