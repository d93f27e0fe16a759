import type { MainHandler, MainListener, MainMessages, MessageEvent } from '../Shell'
import { ChannelListeners } from './ChannelListeners'

/** The main process's listeners and handlers by channel. */
export class MessageHub extends ChannelListeners<MainListener> implements MainMessages {
  private readonly handlers = new Map<string, MainHandler>()
  private readonly syncHandlers = new Map<string, MainHandler>()

  emit(channel: string, event: MessageEvent | null, ...args: unknown[]) {
    this.callListeners(channel, listener => listener(event, ...args))
  }

  handle(channel: string, handler: MainHandler) {
    this.handlers.set(channel, handler)
  }

  handleSync(channel: string, handler: MainHandler) {
    this.syncHandlers.set(channel, handler)
  }

  async answer(kind: 'invoke' | 'sendSync', channel: string, event: MessageEvent, args: unknown[]) {
    const handler = (kind === 'invoke' ? this.handlers : this.syncHandlers).get(channel)
    if (!handler) throw new Error(`Nothing answers the request "${channel}".`)
    return handler(event, ...args)
  }
}
