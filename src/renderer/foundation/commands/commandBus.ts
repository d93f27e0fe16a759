import type { MainMessages, PageMessenger, ShellWindow } from '../../../shell/Shell'
import { getMainThreadShell, getPageShim } from '../system/nodeShim'
import type { ArgumentsOf } from './commandArguments'
import type { CommandName } from './commandTable'

/**
 * Gets an event, then what the command was sent with. The event is null or a `LocalCommandEvent` when this process
 * sent the command, otherwise it comes from the messages between the processes.
 */
export type CommandHandler = (event: unknown, ...args: never[]) => unknown
/** As above, for one command: it needn't name what its command carries. */
export type HandlerOf<Name extends CommandName> = (event: unknown, ...args: ArgumentsOf<Name>) => unknown
export type CommandHandlers = { readonly [Name in CommandName]?: HandlerOf<Name> }

/** How a bus reaches the other process; a worker has no connection at all. */
export type BusConnection =
  | { readonly process: 'page'; readonly messages: PageMessenger }
  | { readonly process: 'main'; readonly messages: MainMessages; getWindows(): ShellWindow[] }
  | undefined

export class LocalCommandEvent {
  readonly type: string
  constructor(type: string) {
    this.type = type
  }
}

/** For finding out which commands run. */
const LOG_COMMANDS: boolean = false

export type CommandBus = ReturnType<typeof createCommandBus>

export function createCommandBus(getConnection: () => BusConnection) {
  const localCommandFunctionMap = new Map<string, CommandHandler[]>()
  const isCommandAvailableCallbacks: ((command: string) => boolean)[] = []

  /** The handler hears the command from this process and from the other one. */
  function registerHandler<Name extends CommandName, Handler extends HandlerOf<Name>>(
    command: Name,
    handler: Handler,
  ): Handler {
    getConnection()?.messages.on(command, handler as never)
    const handlers = localCommandFunctionMap.get(command)
    if (handlers) handlers.push(handler as never)
    else localCommandFunctionMap.set(command, [handler as never])
    return handler
  }

  function registerHandlers<Handlers extends CommandHandlers>(handlers: Handlers): Handlers {
    for (const [command, handler] of Object.entries(handlers))
      registerHandler(command as CommandName, handler as never)
    return handlers
  }

  function unregisterHandler(command: CommandName, handler: CommandHandler): void {
    const handlers = localCommandFunctionMap.get(command) ?? []
    const index = handlers.indexOf(handler)
    if (index < 0) return
    handlers.splice(index, 1)
    getConnection()?.messages.removeListener(command, handler as never)
  }

  function unregisterHandlers(handlers: CommandHandlers): void {
    for (const [command, handler] of Object.entries(handlers))
      unregisterHandler(command as CommandName, handler as CommandHandler)
  }

  function addIsAvailableCallback(callback: (command: string) => boolean): void {
    isCommandAvailableCallbacks.push(callback)
  }

  function isAvailable(command: CommandName, isLocal: boolean): boolean {
    if (!isCommandAvailableCallbacks.every(isCommandAvailable => isCommandAvailable(command))) {
      console.warn(`Ignoring disabled command: ${command}`)
      return false
    }
    if (LOG_COMMANDS) console.debug(`Sending command: ${command} isLocal: ${isLocal}`)
    return true
  }

  /** Runs this process's handlers at once, whatever the command's state. */
  function forceSendLocalCommand<Name extends CommandName>(command: Name, ...args: ArgumentsOf<Name>): void {
    const handlers = localCommandFunctionMap.get(command)
    if (!handlers?.length) return
    const event = new LocalCommandEvent(command)
    for (const handler of [...handlers]) handler(event, ...(args as never[]))
  }

  /** Runs this process's handlers before it returns. */
  function sendLocalCommand<Name extends CommandName>(command: Name, ...args: ArgumentsOf<Name>): void {
    if (isAvailable(command, true)) forceSendLocalCommand(command, ...args)
  }

  function sendLocalCommandAsync<Name extends CommandName>(command: Name, ...args: ArgumentsOf<Name>): void {
    setTimeout(sendLocalCommand, 0, command, ...args)
  }

  /**
   * Reaches the handlers of both processes; the arguments cross as copies. The page's own handlers run once the
   * current task is over, the main process's own before this returns. False: the command, or a window, got nothing.
   */
  function sendCommand<Name extends CommandName>(command: Name, ...args: ArgumentsOf<Name>): boolean {
    if (!isAvailable(command, false)) return false
    const connection = getConnection()
    if (connection?.process === 'page') {
      sendLocalCommandAsync(command, ...args)
      connection.messages.send(command, ...args)
      return true
    }
    if (connection?.process === 'main') {
      const reachedAll = sendToAllWindows(command, args)
      connection.messages.emit(command, null, ...args)
      return reachedAll
    }
    return false
  }

  function sendToAllWindows(command: CommandName, args: unknown[]): boolean {
    const connection = getConnection()
    if (connection?.process !== 'main') return false
    let reachedAll = true
    for (const window of connection.getWindows()) {
      if (window.isDestroyed) {
        console.warn(`Attempting to send command to destroyed windows: ${command}`)
        continue
      }
      try {
        window.send(command, ...args)
      } catch (error) {
        console.warn(`Error sending ${command} to window`, error)
        reachedAll = false
      }
    }
    return reachedAll
  }

  return {
    getConnection,
    registerHandler,
    registerHandlers,
    unregisterHandler,
    unregisterHandlers,
    addIsAvailableCallback,
    isAvailable,
    forceSendLocalCommand,
    sendLocalCommand,
    sendLocalCommandAsync,
    sendCommand,
    sendToAllWindows,
    /** For menu items: an action that sends the command each time it runs. */
    commandSender:
      <Name extends CommandName>(command: Name, ...args: ArgumentsOf<Name>) =>
      () => {
        sendCommand(command, ...args)
      },
    /** For buttons. */
    localCommandSender:
      <Name extends CommandName>(command: Name, ...args: ArgumentsOf<Name>) =>
      () =>
        sendLocalCommand(command, ...args),
  }
}

/** The bus of this process. Components send and hear commands by name and never call each other's handlers. */
export const commandBus = createCommandBus(() => {
  const page = getPageShim()
  if (page) return { process: 'page', messages: page.messenger }
  const shell = getMainThreadShell()
  return shell && { process: 'main', messages: shell.messages, getWindows: () => shell.getWindows() }
})

export const {
  registerHandler,
  registerHandlers,
  unregisterHandler,
  unregisterHandlers,
  addIsAvailableCallback,
  forceSendLocalCommand,
  sendLocalCommand,
  sendLocalCommandAsync,
  sendCommand,
  sendToAllWindows,
  commandSender,
  localCommandSender,
} = commandBus
