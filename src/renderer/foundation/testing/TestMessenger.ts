import { EventEmitter } from 'node:events'
import type {
  MainHandler,
  MainMessages,
  MessageEvent,
  PageListener,
  PageMessenger,
} from '../../../shell/Shell'
import type { InvokableRequests } from '../messages/requestNames'

type Answers = {
  [Name in keyof InvokableRequests]?: (...args: Parameters<InvokableRequests[Name]>) => unknown
}
// biome-ignore lint/suspicious/noExplicitAny: each request has its own arguments
type AnyAnswer = (...args: any[]) => unknown

/** Both ends of the messages between the page and the main process, without either. */
export class TestMessenger implements PageMessenger {
  /** What the page sent one way: the channel, then the arguments. */
  readonly sent: unknown[][] = []
  private readonly answers: Map<string, AnyAnswer>
  private readonly pageListeners = new EventEmitter()
  private readonly mainListeners = new EventEmitter()

  constructor(answers: Answers) {
    this.answers = new Map(Object.entries(answers) as [string, AnyAnswer][])
  }

  /** Answers the page's requests of that name, synchronous ones too. */
  answer(channel: string, answer: AnyAnswer) {
    this.answers.set(channel, answer)
  }

  /** Delivers a message of the main process to the page's listeners. */
  receive(channel: string, ...args: unknown[]) {
    this.pageListeners.emit(channel, { type: channel }, ...args)
  }

  on(channel: string, listener: PageListener) {
    this.pageListeners.on(channel, listener)
  }

  once(channel: string, listener: PageListener) {
    this.pageListeners.once(channel, listener)
  }

  removeListener(channel: string, listener: PageListener) {
    this.pageListeners.removeListener(channel, listener)
  }

  send(channel: string, ...args: unknown[]) {
    this.sent.push([channel, ...args])
  }

  postMessage(channel: string, message: unknown) {
    this.send(channel, message)
  }

  // biome-ignore lint/suspicious/noExplicitAny: as in the shell
  sendSync(channel: string, ...args: unknown[]): any {
    const answer = this.answers.get(channel)
    if (!answer) throw new Error(`Nobody answers the request "${channel}"`)
    return answer(...args)
  }

  async invoke(channel: string, ...args: unknown[]) {
    return this.sendSync(channel, ...args)
  }

  /** The main process's end: it listens to what is emitted here, and its handlers answer the page's requests. */
  readonly mainMessages: MainMessages = {
    on: (channel, listener) => void this.mainListeners.on(channel, listener),
    once: (channel, listener) => void this.mainListeners.once(channel, listener),
    removeListener: (channel, listener) => void this.mainListeners.removeListener(channel, listener),
    emit: (channel, event, ...args) => void this.mainListeners.emit(channel, event, ...args),
    handle: (channel, handler) => this.answer(channel, withoutSender(handler)),
    handleSync: (channel, handler) => this.answer(channel, withoutSender(handler)),
  }
}

const withoutSender =
  (handler: MainHandler): AnyAnswer =>
  (...args) =>
    handler({} as MessageEvent, ...args)
