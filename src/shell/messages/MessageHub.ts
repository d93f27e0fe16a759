import type { MainHandler, MainListener, MainMessages, MessageEvent } from '../Shell'

/** The main process's listeners and handlers by channel. */
export class MessageHub implements MainMessages {
  private readonly listeners = new Map<string, { listener: MainListener; isOnce: boolean }[]>()
  private readonly handlers = new Map<string, MainHandler>()
  private readonly syncHandlers = new Map<string, MainHandler>()

  on(channel: string, listener: MainListener) {
    this.add(channel, listener, false)
  }

  once(channel: string, listener: MainListener) {
    this.add(channel, listener, true)
  }

  removeListener(channel: string, listener: MainListener) {
    const listeners = this.listeners.get(channel) ?? []
    const index = listeners.findLastIndex(entry => entry.listener === listener)
    if (index >= 0) this.listeners.set(channel, listeners.toSpliced(index, 1))
  }

  emit(channel: string, event: MessageEvent | null, ...args: unknown[]) {
    for (const { listener, isOnce } of this.listeners.get(channel) ?? []) {
      if (isOnce) this.removeListener(channel, listener)
      listener(event, ...args)
    }
  }

  handle(channel: string, handler: MainHandler) {
    this.handlers.set(channel, handler)
  }

  handleSync(channel: string, handler: MainHandler) {
    this.syncHandlers.set(channel, handler)
  }

  removeHandler(channel: string) {
    this.handlers.delete(channel)
    this.syncHandlers.delete(channel)
  }

  async answer(kind: 'invoke' | 'sendSync', channel: string, event: MessageEvent, args: unknown[]) {
    const handler = (kind === 'invoke' ? this.handlers : this.syncHandlers).get(channel)
    if (!handler) throw new Error(`Nothing answers the request "${channel}".`)
    return handler(event, ...args)
  }

  /** A new list each time: who is called is settled when a delivery begins. */
  private add(channel: string, listener: MainListener, isOnce: boolean) {
    this.listeners.set(channel, [...(this.listeners.get(channel) ?? []), { listener, isOnce }])
  }
}
