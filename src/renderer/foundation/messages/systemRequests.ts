import { err, ok, type Result, ResultAsync } from 'neverthrow'
import type { Shell } from '../../../shell/Shell'
import { getMainThreadShell, getMainThreadShim, getPageShim } from '../system/nodeShim'
import { type InvokableRequests, invokableCommands } from './requestNames'

type Answer<Name extends keyof InvokableRequests> = Promise<Awaited<ReturnType<InvokableRequests[Name]>>>

/** Asks the main process from the page; fails as the main process's handler did. */
export async function invokeMainThread<Name extends keyof InvokableRequests>(
  name: Name,
  ...args: Parameters<InvokableRequests[Name]>
): Answer<Name> {
  const page = getPageShim()
  if (!page) throw new Error(`Only the page can request ${name}`)
  return page.messenger.invoke(name, ...args)
}

function getShell(): Shell {
  const shell = getMainThreadShell()
  if (!shell) throw new Error('This thread has no access to the desktop shell')
  return shell
}

/** The folder that the system calls "documents", "home", "appData", "userData" or "temp". */
export function getPath(name: string): ResultAsync<string, unknown> {
  const lookUp = async () =>
    getPageShim() ? invokeMainThread(invokableCommands.getPath, name) : getShell().system.getPath(name)
  return ResultAsync.fromPromise(lookUp(), error => error)
}

/** For the main process's start, which can't wait. */
export function getPathSync(name: string): Result<string, Error> {
  try {
    return ok(getShell().system.getPath(name))
  } catch {
    return err(new Error(`Error in app.getPath(${name})`))
  }
}

export async function getMicrophoneAccessStatus() {
  return getPageShim()
    ? invokeMainThread(invokableCommands.getMicrophoneAccessStatus)
    : getShell().system.getMicrophoneAccess()
}

export async function askForMacMicrophoneAccess() {
  return getPageShim()
    ? invokeMainThread(invokableCommands.askForMicrophoneAccess)
    : getShell().system.askForMicrophoneAccess()
}

/** Fails when no application is registered for the address's scheme. */
export async function getApplicationInfoForProtocol(address: string) {
  const { path, name } = getPageShim()
    ? await invokeMainThread(invokableCommands.getApplicationInfoForProtocol, address)
    : await getShell().system.getApplicationForScheme(address.replace(/:.*/s, ''))
  return { path, name }
}

export async function getFileVersion(path: string) {
  if (getPageShim()) return invokeMainThread(invokableCommands.getFileVersion, path)
  const main = getMainThreadShim()
  if (!main) throw new Error('This thread has no access to file versions')
  return main.getFileVersion(path)
}
