import { EventEmitter } from 'node:events'
import type { MainHandler, MessageEvent, ShellWindow } from '../../../shell/Shell'
import type { BusConnection } from '../commands/commandBus'

/**
 * The main process and a page, both in this one. As between real processes, what crosses is a copy, arrives in
 * order and later than the sender's current task.
 */
export function connectProcesses() {
  const pageListeners = new EventEmitter()
  const mainListeners = new EventEmitter()
  const handlers = new Map<string, MainHandler>()
  /** Every message that crossed: where it went, its channel and its arguments. */
  const crossed: unknown[][] = []

  const cross = (receiver: 'page' | 'main', channel: string, args: unknown[]) => {
    const copies: unknown[] = structuredClone(args)
    crossed.push([receiver, channel, ...copies])
    const listeners = receiver === 'page' ? pageListeners : mainListeners
    setImmediate(() => listeners.emit(channel, { type: channel, sender: {} }, ...copies))
  }
  const listenTo = (listeners: EventEmitter) => ({
    on: (channel: string, listener: (...args: never[]) => void) =>
      void listeners.on(channel, listener as () => void),
    once: (channel: string, listener: (...args: never[]) => void) =>
      void listeners.once(channel, listener as () => void),
    removeListener: (channel: string, listener: (...args: never[]) => void) =>
      void listeners.removeListener(channel, listener as () => void),
  })

  const window = {
    isDestroyed: false,
    send: (channel: string, ...args: unknown[]) => cross('page', channel, args),
  }
  const main: BusConnection = {
    process: 'main',
    messages: {
      ...listenTo(mainListeners),
      emit: (channel, event, ...args) => void mainListeners.emit(channel, event, ...args),
      handle: (channel, handler) => void handlers.set(channel, handler),
      handleSync: (channel, handler) => void handlers.set(channel, handler),
    },
    getWindows: () => [window as unknown as ShellWindow],
  }
  const ask = (channel: string, args: unknown[]) => {
    const handler = handlers.get(channel)
    if (!handler) throw new Error(`Nobody answers the request "${channel}"`)
    return structuredClone(handler({} as MessageEvent, ...args))
  }
  const page: BusConnection = {
    process: 'page',
    messages: {
      ...listenTo(pageListeners),
      send: (channel, ...args) => cross('main', channel, args),
      postMessage: (channel, message) => cross('main', channel, [message]),
      sendSync: (channel, ...args) => ask(channel, args),
      invoke: async (channel, ...args) => ask(channel, args),
    },
  }
  return { main, page, window, crossed }
}

/** Until messages and timers without a delay have run, and what these have sent in turn. */
export async function everythingToArrive() {
  for (let round = 0; round < 3; round++) {
    await new Promise(resolve => setTimeout(resolve, 0))
    await new Promise(resolve => setImmediate(resolve))
  }
}
