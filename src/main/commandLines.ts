import { hasCliArguments } from '../cli/parseArguments'
import { sendCommand } from '../renderer/foundation/commands/commandBus'
import { dottedExtension, fileExtensions, uriSchemes } from '../renderer/foundation/constants'
import { Settings } from '../renderer/foundation/settings/Settings'
import { MainWindow } from './MainWindow'
import { isSignInCallback, withoutSignInCallbacks } from './signInCallbacks'

/**
 * Hands command lines to the page: this start's own through a setting that the page reads, all others as commands.
 * What arrives before the page can listen waits here, in order. Sign-in callbacks hold a one-time code, so they
 * stay in memory and never reach a setting or a log.
 */
let startupComplete = false
let tookOwnPlace = false
let isPageReady = false
const waiting: string[][] = []

/** Whether the page has anything to do for these arguments. */
export function asksForSomething(args: readonly string[]): boolean {
  return (
    hasCliArguments(args) ||
    args.some(
      argument =>
        argument.startsWith(`${uriSchemes.verbolo}://`) ||
        argument.toLowerCase().endsWith(dottedExtension(fileExtensions.verbolo)),
    )
  )
}

/** Keeps this process's own arguments for the page, unless others have taken their place. */
export function storeOwnCommandLine(args: readonly string[]) {
  const callback = args.find(isSignInCallback)
  if (callback) waiting.push([callback])

  // `updateInProgress` is left over from a start that ended while it updated: what that one was asked still counts.
  const hasOlderTask = Settings.updateInProgress && !asksForSomething(args)
  if (Settings.openUrlOrFile || hasOlderTask) return
  Settings.commandLineArguments = withoutSignInCallbacks(args).filter(
    argument => !argument.includes('--simulate-update'),
  )
}

export function forwardCommandLine(args: readonly string[], own: readonly string[] = process.argv) {
  const holdsCode = args.some(isSignInCallback)
  if (!holdsCode) console.debug('Sending command line:', args)

  if (!startupComplete && !tookOwnPlace && !holdsCode && !asksForSomething(own)) {
    tookOwnPlace = true
    Settings.commandLineArguments = [...args]
    Settings.openUrlOrFile = true
  } else if (isPageReady) {
    sendCommand('sendCommandLineArguments', args)
  } else {
    waiting.push([...args])
  }
}

/** From now on the page reads the setting, and nothing may take its place any more. */
export function markStartupComplete() {
  startupComplete = true
  MainWindow.onAppReadyToInteract(() => {
    isPageReady = true
    for (const args of waiting.splice(0)) sendCommand('sendCommandLineArguments', args)
  })
}
