import { makeIPCProxy } from '../messages/ipcProxy'
import { addIsAvailableCallback } from './commandBus'
import { type CommandState, type MainCommandName, mainCommands } from './commandTable'

export type { CommandState } from './commandTable'
export type CommandStates = { readonly [Name in MainCommandName]: CommandState }

export function generateCommandStateDefaults(): { value: CommandStates } {
  const states = Object.values(mainCommands).map(({ cmd, initialState = 'enabled' }) => [cmd, initialState])
  return { value: Object.fromEntries(states) }
}

/** What each command of the main table may do now. The page writes it, the whole map at once. */
export const CommandEnabler = makeIPCProxy(
  'commandState',
  'commandStateChanged',
  generateCommandStateDefaults(),
)

export const isMainCommandName = (name: string): name is MainCommandName => Object.hasOwn(mainCommands, name)

export const getCommandState = (name: string): CommandState | undefined =>
  isMainCommandName(name) ? CommandEnabler.value[name] : undefined

// Names outside the main table have no state: nothing stops or hides them.
export const isCommandEnabled = (name: string) =>
  !isMainCommandName(name) || getCommandState(name) === 'enabled'
export const isCommandVisible = (name: string) => getCommandState(name) !== 'hidden'
export const isCommandRole = (name: string) => !isMainCommandName(name) || getCommandState(name) === 'role'

export function commandStateOrEnabledToState(state: CommandState | boolean | undefined): CommandState {
  if (typeof state === 'string') return state
  return state ? 'enabled' : 'disabled'
}

/** Of two pairs with the same name the later one counts. States that stay as they are send nothing. */
export function setCommandStatesOrEnabledToState(
  ...changes: [name: MainCommandName, state: CommandState | boolean | undefined][]
): void {
  const states: Record<string, CommandState> = { ...CommandEnabler.value }
  for (const [name, state] of changes) states[name] = commandStateOrEnabledToState(state)
  const held: Record<string, CommandState> = CommandEnabler.value
  if (Object.keys(states).some(name => states[name] !== held[name])) {
    CommandEnabler.value = states as CommandStates
  }
}

export const calculateCommandState = (isEnabled: boolean, isVisible: boolean): CommandState =>
  isVisible ? commandStateOrEnabledToState(isEnabled) : 'hidden'

/** For the main process. It changes this process's map only: the page isn't told, and its next map replaces it. */
export function setCommandState(name: MainCommandName, state: CommandState): void {
  Object.assign(CommandEnabler.value, { [name]: state })
}

export const setCommandEnabled = (name: MainCommandName, state: CommandState | boolean) =>
  setCommandState(name, commandStateOrEnabledToState(state))

addIsAvailableCallback(isCommandEnabled)
