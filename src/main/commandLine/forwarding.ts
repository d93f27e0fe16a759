// The arguments with which the client's actions reach an instance.
import { basename, resolve } from 'node:path'
import { ACTION_IDS, CLI_HOST_FLAG, GLOBAL_VALUE_FLAGS, INTERACTIVE_FLAG } from '../../cli/actionCatalog'
import { findCommand, type HostAction, splitArgument } from '../../cli/parseArguments'

const CLI_PATH_OPTIONS: ReadonlySet<string> = new Set(['file-path', 'source', 'text-file', 'pronunciations'])
const dataFolderFlag = '--user-data-dir'

/** The instance may have been started anywhere. */
export function resolveCliPathOptions({ kind, options }: HostAction, folder: string): HostAction {
  const resolved = Object.entries(options).map(([name, value]) => {
    if (!CLI_PATH_OPTIONS.has(name) || typeof value !== 'string') return [name, value]
    const path = resolve(folder, value)
    if (kind === ACTION_IDS.SAVE_PROJECT && basename(path) === '') throw new Error(namelessFolder)
    return [name, path]
  })
  return { kind, options: Object.fromEntries(resolved) }
}

const namelessFolder =
  '--save-project requires a --file-path with a name, which the project gets from its folder'

/** Values stand behind "=", where one that begins with dashes can't be taken for a flag. */
export const toForwardedArguments = (actions: readonly HostAction[]): string[] =>
  actions.flatMap(({ kind, options }) => [
    `--${kind}`,
    ...Object.entries(options).map(([name, value]) => `--${name}=${value}`),
  ])

/** What stands before the first action and has no effect, such as a project's path or a start-up switch. */
export function findIgnoredArguments(args: readonly string[]): string[] {
  const takesValue = (name = '') => name === dataFolderFlag || GLOBAL_VALUE_FLAGS.has(name)
  const leading = args.slice(2, args.findIndex(findCommand))
  return leading.filter(
    (argument, index) =>
      argument !== INTERACTIVE_FLAG &&
      !takesValue(splitArgument(argument).name) &&
      !takesValue(leading[index - 1]),
  )
}

/** For Node, which takes the application's script first. */
export function buildHostLaunchArguments(args: readonly string[], forwarded: readonly string[]): string[] {
  const choosesDataFolder = (argument: string, index: number) =>
    splitArgument(argument).name === dataFolderFlag || args[index - 1] === dataFolderFlag
  return [args[1], ...args.filter(choosesDataFolder), CLI_HOST_FLAG, ...forwarded]
}
