import { registerHandler, unregisterHandler } from '../../foundation/commands/commandBus'

let attached: (() => void) | undefined

/** Lets the editor work out the command states anew whenever something that they depend on has changed. */
export function initializeRefreshCommandsListener(updateMenuStatus: () => void): void {
  detachRefreshCommandsListener()
  attached = registerHandler('refreshCommandStates', () => updateMenuStatus())
}

export function detachRefreshCommandsListener(): void {
  if (attached) unregisterHandler('refreshCommandStates', attached)
  attached = undefined
}
