import {
  ACTION_IDS,
  type ActionId,
  actionCatalog,
  type CatalogEntry,
  GLOBAL_VALUE_FLAGS,
  INTERACTIVE_FLAG,
  type OptionDefinition,
} from './actionCatalog'

/**
 * Reads a process's arguments as an ordered list of actions. What stands before the first action (the program, a
 * project path, start-up switches) is skipped. Whatever can't be read throws an error with a text for the user.
 */
type OptionValue = string | number | boolean
export type Options = Record<string, OptionValue>

export interface ParsedAction {
  entry: CatalogEntry
  options: Options
}

/** An action on its way from the command line to the instance that runs it. */
export interface HostAction {
  kind: ActionId
  options: Options
}

const commandByFlag = new Map(actionCatalog.flatMap(entry => entry.flags.map(flag => [flag, entry])))

export function splitArgument(argument: string): { name: string; inlineValue?: string } {
  const equals = argument.indexOf('=')
  if (equals < 0) return { name: argument }
  return { name: argument.slice(0, equals), inlineValue: argument.slice(equals + 1) }
}

export function findCommand(argument: string): CatalogEntry | undefined {
  return commandByFlag.get(splitArgument(argument).name)
}

/** The value of the option at `index`, and the index of the last argument that it took. */
export function readValue(
  args: readonly string[],
  index: number,
  inlineValue: string | undefined,
  name: string,
): { value: string; index: number } {
  const isInline = inlineValue !== undefined
  const value = isInline ? inlineValue : args[index + 1]
  if (!value || (!isInline && value.startsWith('--'))) throw new Error(`${name} requires a value`)
  return { value, index: isInline ? index : index + 1 }
}

export function parseOptionValue(value: string, name: string, type: OptionDefinition['type']): OptionValue {
  if (type === 'string') return value
  if (type === 'boolean') {
    if (value !== 'true' && value !== 'false') throw new Error(`${name} must be true or false`)
    return value === 'true'
  }
  const isDecimal = /^\s*[+-]?(\d+\.?\d*|\.\d+)(e[+-]?\d+)?\s*$/i.test(value)
  const number = Number(value)
  if (!isDecimal || !Number.isFinite(number)) throw new Error(`${name} must be a number`)
  return number
}

export function parseActions(args: readonly string[]): ParsedAction[] {
  const first = args.findIndex(findCommand)
  const actions: ParsedAction[] = []
  for (let index = first; index >= 0 && index < args.length; index++) {
    const argument = args[index]!
    if (argument === INTERACTIVE_FLAG) continue
    const { name, inlineValue } = splitArgument(argument)
    const entry = commandByFlag.get(name)
    if (GLOBAL_VALUE_FLAGS.has(name)) index = readValue(args, index, inlineValue, name).index
    else if (entry) actions.push({ entry, options: {} })
    else index = readOption(actions.at(-1)!, args, index)
  }

  if (!actions.length) throw new Error('At least one Verbolo CLI action is required')
  const quit = actions.findIndex(({ entry }) => entry.id === ACTION_IDS.QUIT)
  if (quit >= 0 && quit < actions.length - 1) throw new Error('--quit must be the last CLI argument')
  return actions
}

/** Adds the option at `index` to the action; returns the index of the last argument that it took. */
function readOption({ entry, options }: ParsedAction, args: readonly string[], index: number): number {
  const { name, inlineValue } = splitArgument(args[index]!)
  const option = name.replace(/^--/, '')
  const definition = Object.hasOwn(entry.options, option) ? entry.options[option] : undefined

  if (definition?.type === 'boolean' && inlineValue === undefined) {
    options[option] = true
    return index
  }
  // Voices have parameters of their own, which only the chosen voice can judge.
  const isVoiceParameter = entry.id === ACTION_IDS.GENERATE_VOICEOVER && name.startsWith('--')
  if (!definition && !isVoiceParameter) throw new Error(`${name} is not valid for --${entry.id}`)

  const read = readValue(args, index, inlineValue, name)
  options[option] = parseOptionValue(read.value, name, definition?.type ?? 'string')
  return read.index
}

/** The value of a flag that may stand anywhere. */
export function getGlobalOption(args: readonly string[], flag: string): string | null {
  const index = args.findIndex(argument => splitArgument(argument).name === flag)
  if (index < 0) return null
  return readValue(args, index, splitArgument(args[index]!).inlineValue, flag).value
}

export function hasCliArguments(args: readonly string[]): boolean {
  return args.some(findCommand)
}

export function hasLoginAction(args: readonly string[]): boolean {
  return args.some(argument => findCommand(argument)?.id === ACTION_IDS.LOGIN)
}

export function isHeadlessCliInvocation(args: readonly string[]): boolean {
  return hasCliArguments(args) && !args.includes(INTERACTIVE_FLAG)
}

export function toHostActions(args: readonly string[]): HostAction[] {
  return parseActions(args).map(({ entry, options }) => ({ kind: entry.id, options }))
}
