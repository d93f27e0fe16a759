import { exitCode } from '../../cli/exitCode'
import type { CliHostDependencies } from './cliHostDependencies'
import { buildHostLaunchArguments } from './forwarding'

/** The instance that has the command line. */
export interface Instance {
  /** Once it is gone: what to tell the user if it hasn't answered. */
  ending?: string
}

/** Hands the line to the running instance, or starts one with it. */
export async function reachInstance(
  args: readonly string[],
  forwarded: readonly string[],
  dependencies: CliHostDependencies,
): Promise<Instance> {
  const instance: Instance = {}
  const end = (message: string) => {
    instance.ending ??= message
  }
  const watchOther = () => void dependencies.whenInstanceEnds().then(() => end(describeExit('unknown')))

  if (await dependencies.forwardToRunningInstance(forwarded)) {
    watchOther()
    return instance
  }
  // An instance that can't leave its record there would run on, and no later line would reach it.
  dependencies.checkRoom(dependencies.getDataFolder())
  const { execPath, environment: env } = dependencies
  const options = { detached: true, env, stdio: 'ignore' } as const
  const child = dependencies.spawn(execPath, buildHostLaunchArguments(args, forwarded), options)
  child.once('error', (error: Error) => end(`Unable to launch Verbolo: ${error.message}`))
  child.once('exit', (code: number | null, signal: string | null) => {
    // Another start may have been quicker: ours has then left the line to that one.
    if (code === exitCode.ok) watchOther()
    else end(describeExit(code ?? signal))
  })
  child.unref()
  return instance
}

const describeExit = (code: number | string | null) =>
  code === exitCode.cliUpdateAvailable
    ? 'An Verbolo update is available. Open Verbolo to install it, then retry the CLI command.'
    : `Verbolo exited (code ${code}) before finishing. Open Verbolo and sign in before retrying, or use --interactive to show the app.`
