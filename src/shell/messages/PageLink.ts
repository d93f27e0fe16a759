import type { WebSocket } from 'ws'
import type { MessageEvent, ShellWindow } from '../Shell'
import { fromFrame, toFrame } from './frames'
import type { MessageHub } from './MessageHub'
import type { MainMessage, PageMessage, SyncAnswer, SyncRequest } from './protocol'

/** A blocked page can't finish sending a large message; the request behind it must not wait for ever. */
const longestWaitForEarlierMessages = 2000

/** The main process's end of the messages with one window's page. */
export class PageLink {
  private readonly event: MessageEvent
  private readonly hub: MessageHub
  /** The document that listens now. A navigation or reload brings another one, which starts from nothing. */
  private document: string | undefined
  private socket: WebSocket | undefined
  private unsent: ReturnType<typeof toFrame>[] = []
  private receivedCount = 0
  private onReceived: (() => void) | undefined

  constructor(window: ShellWindow, hub: MessageHub) {
    this.hub = hub
    this.event = { sender: window, reply: (channel, ...args) => this.send(channel, args) }
  }

  /** A page that never started to listen hears nothing. What comes before its socket opens waits. */
  send(channel: string, args: unknown[]) {
    if (this.document) this.post({ kind: 'message', channel, args })
  }

  connect(socket: WebSocket, document: string) {
    this.meet(document)
    this.socket = socket
    this.receivedCount = 0
    socket.binaryType = 'arraybuffer'
    socket.on('message', (data, isBinary) => {
      const received = fromFrame(isBinary ? (data as ArrayBuffer) : data.toString()) as
        | PageMessage
        | PageMessage[]
      for (const message of [received].flat()) {
        this.receive(message)
        this.receivedCount++
      }
      this.onReceived?.()
    })
    socket.on('error', () => socket.terminate())
    socket.on('close', () => {
      if (this.socket === socket) this.socket = undefined
    })
    for (const frame of this.unsent.splice(0)) socket.send(frame)
  }

  async answerSync(request: SyncRequest, document: string): Promise<SyncAnswer> {
    this.meet(document)
    await this.waitForEarlier(request.sentBefore)
    for (const message of request.unsent) this.receive(message)
    try {
      return { value: await this.hub.answer('sendSync', request.channel, this.event, request.args) }
    } catch (error) {
      return { error }
    }
  }

  close() {
    this.document = undefined
    this.unsent = []
    this.socket?.close()
    this.socket = undefined
  }

  /** A page starts to listen. */
  meet(document: string) {
    if (document === this.document) return
    this.close()
    this.document = document
    this.receivedCount = 0
  }

  private async waitForEarlier(count: number) {
    if (this.receivedCount >= count) return
    await new Promise<void>(resolve => {
      const timer = setTimeout(resolve, longestWaitForEarlierMessages)
      this.onReceived = () => {
        if (this.receivedCount < count) return
        clearTimeout(timer)
        resolve()
      }
    })
    this.onReceived = undefined
  }

  private receive(message: PageMessage) {
    if (message.kind === 'invoke') {
      void this.answer(message)
      return
    }
    try {
      this.hub.emit(message.channel, this.event, ...message.args)
    } catch (error) {
      // A listener's fault belongs to the process's own handler of errors, and must not stop the messages after it.
      setImmediate(() => {
        throw error
      })
    }
  }

  private async answer({ id, channel, args }: Extract<PageMessage, { kind: 'invoke' }>) {
    const { document } = this
    const answer: SyncAnswer = await this.hub.answer('invoke', channel, this.event, args).then(
      value => ({ value }),
      error => ({ error }),
    )
    if (document !== this.document) return
    try {
      this.post({ kind: 'answer', id, ...answer })
    } catch (error) {
      this.post({ kind: 'answer', id, error })
    }
  }

  private post(message: MainMessage) {
    const frame = toFrame(message)
    if (this.socket) this.socket.send(frame)
    else this.unsent.push(frame)
  }
}
