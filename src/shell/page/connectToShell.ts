import { ChannelListeners } from '../messages/ChannelListeners'
import { decode, encode } from '../messages/encoding'
import { fromFrame, toFrame } from '../messages/frames'
import {
  type MainMessage,
  type PageMessage,
  type SyncAnswer,
  socketPath,
  syncPath,
} from '../messages/protocol'
import type { PageListener, PageMessenger, PageShell } from '../Shell'
import type { PageHost } from './pageHost'

/** Connects a page to the main process. Once per page, before anything else runs in it. */
export function connectToShell(): PageShell {
  const host = window.shellPageHost
  if (!host) throw new Error('This page was not opened by the desktop shell.')
  host.startListening()
  return {
    messenger: new SocketMessenger(host),
    getPathForFile: file => host.getPathForFile(file),
    crash: () => host.crash(),
    closeMenu: () => host.menu?.close(),
  }
}

/** Runs a page's bridge script. A failure reaches `onBridgeError` of its window, and the caller. */
export function runBridge(script: () => void) {
  try {
    script()
  } catch (error) {
    window.shellPageHost?.reportBridgeError(error)
    throw error
  }
}

/** The socket lasts as long as the page. Should the system cut it, the page must not stay deaf. */
const pauseBeforeReconnecting = 200

/** While the system joins or leaves a network, the browser gives up requests that it hasn't sent yet. */
const mostTries = 20

/**
 * When a task has sent so many messages, the others leave in groups of as many: a project with thousands of sounds sends
 * one for each, and the page would stand still for long. A blocked page can't send a message that is much larger.
 */
const messagesInGroup = 50

interface Pending {
  resolve(value: unknown): void
  reject(error: unknown): void
}

class SocketMessenger extends ChannelListeners<PageListener> implements PageMessenger {
  private readonly query: string
  private readonly pending = new Map<number, Pending>()
  private socket!: WebSocket
  private unsent: PageMessage[] = []
  private sentCount = 0
  private sentInTask = 0
  /** Texts that leave at the end of this task at the latest. */
  private gathered: string[] = []
  private lastId = 0

  constructor({ windowId, documentId }: PageHost) {
    super()
    this.query = `?window=${windowId}&document=${documentId}`
    this.connect()
  }

  send(channel: string, ...args: unknown[]) {
    this.post({ kind: 'send', channel, args })
  }

  invoke(channel: string, ...args: unknown[]): Promise<unknown> {
    const id = ++this.lastId
    return new Promise((resolve, reject) => {
      this.pending.set(id, { resolve, reject })
      this.post({ kind: 'invoke', id, channel, args })
    })
  }

  sendSync(channel: string, ...args: unknown[]): unknown {
    this.sendGathered()
    const body = encode({ channel, args, sentBefore: this.sentCount, unsent: this.unsent.splice(0) })
    const request = postNow(syncPath + this.query, body)
    if (request.status !== 200) throw new Error(`The request "${channel}" was refused (${request.status}).`)
    const { value, error } = decode(request.responseText) as SyncAnswer
    if (error !== undefined) throw error
    return value
  }

  postMessage(channel: string, message: unknown, transfer: Transferable[] = []) {
    const foreign = transfer.find(item => !(item instanceof ArrayBuffer))
    if (foreign) throw new TypeError(`A ${foreign.constructor.name} can't be handed to another process.`)
    this.send(channel, message)
    structuredClone(null, { transfer })
  }

  private connect() {
    const socket = new WebSocket(`ws://${location.host}${socketPath}${this.query}`)
    this.socket = socket
    this.sentCount = 0
    socket.binaryType = 'arraybuffer'
    socket.onopen = () => {
      for (const message of this.unsent.splice(0)) this.post(message)
    }
    socket.onmessage = ({ data }) => this.receive(fromFrame(data) as MainMessage)
    socket.onclose = () => {
      for (const { reject } of this.pending.values())
        reject(new Error('The main process can no longer be reached.'))
      this.pending.clear()
      setTimeout(() => this.connect(), pauseBeforeReconnecting)
    }
  }

  private post(message: PageMessage) {
    if (this.socket.readyState === WebSocket.OPEN) {
      const frame = toFrame(message)
      this.sentCount++
      if (this.sentInTask++ === 0) queueMicrotask(() => this.endTask())
      if (typeof frame === 'string' && this.sentInTask > messagesInGroup) {
        if (this.gathered.push(frame) === messagesInGroup) this.sendGathered()
      } else {
        this.sendGathered()
        this.socket.send(frame)
      }
    } else {
      // Copied now, because the sender may change its values before the socket opens.
      this.unsent.push(structuredClone(message))
    }
  }

  private endTask() {
    this.sentInTask = 0
    this.sendGathered()
  }

  private sendGathered() {
    if (this.gathered.length > 0) this.socket.send(`[${this.gathered.splice(0).join()}]`)
  }

  private receive(message: MainMessage) {
    if (message.kind === 'message') {
      this.deliver(message.channel, message.args)
      return
    }
    const pending = this.pending.get(message.id)
    this.pending.delete(message.id)
    if (message.error !== undefined) pending?.reject(message.error)
    else pending?.resolve(message.value)
  }

  private deliver(channel: string, args: unknown[]) {
    const event = { type: channel }
    this.callListeners(channel, listener => {
      try {
        listener(event, ...args)
      } catch (error) {
        reportError(error)
      }
    })
  }
}

function postNow(address: string, body: string): XMLHttpRequest {
  for (let triesLeft = mostTries - 1; ; triesLeft--) {
    const request = new XMLHttpRequest()
    request.open('POST', address, false)
    try {
      request.send(body)
      return request
    } catch (error) {
      if (!triesLeft) throw error
    }
  }
}
