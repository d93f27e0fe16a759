import { create } from 'zustand'
import { registerHandler } from '../foundation/commands/commandBus'
import { CommandEnabler, type CommandStates } from '../foundation/commands/commandStates'

/** The command states for views, which redraw when they change. */
export const useCommandEnabledStates = create<{ commandEnabledStates: CommandStates }>(() => ({
  commandEnabledStates: { ...CommandEnabler.value },
}))

const onCommandStateChanged = (_event: unknown, _property: 'value', commandEnabledStates: CommandStates) =>
  useCommandEnabledStates.setState({ commandEnabledStates })

registerHandler('commandStateChanged', onCommandStateChanged)
