import { randomUUID } from 'node:crypto'
import type { WebSocket } from 'ws'
import { Refusal } from './Refusal'
import type { Routes } from './Service'

export interface HubClient {
  send(event: string, ...args: unknown[]): void
  onClose(listener: () => void): void
}

/** Their arguments are whatever the client has sent. They are called in its order, and may throw a `Refusal`. */
type HubMethods = Record<string, (...args: unknown[]) => unknown>

const END_OF_MESSAGE = '\x1e'
const types = { invocation: 1, completion: 3, ping: 6, close: 7 }
/** A client takes the connection for lost after 10 seconds without a message. */
const MILLISECONDS_BETWEEN_PINGS = 3000

/** A hub of the SignalR protocol, with JSON over a socket. `connect` gives the methods for each new client. */
export function addHub(routes: Routes, path: string, connect: (client: HubClient) => HubMethods) {
  routes.post(`${path}/negotiate`, call =>
    call.json({
      negotiateVersion: 1,
      connectionId: randomUUID(),
      connectionToken: randomUUID(),
      availableTransports: [{ transport: 'WebSockets', transferFormats: ['Text'] }],
    }),
  )
  routes.socket(path, socket => serve(socket, connect))
}

function serve(socket: WebSocket, connect: (client: HubClient) => HubMethods) {
  const send = (message: object) => socket.send(JSON.stringify(message) + END_OF_MESSAGE)
  let methods: HubMethods | undefined

  socket.on('message', data => {
    try {
      for (const text of String(data).split(END_OF_MESSAGE)) if (text) receive(JSON.parse(text))
    } catch {
      socket.close(1007, 'The message is not understood.')
    }
  })

  function receive(message: Record<string, unknown>) {
    if (!methods) shakeHands(message)
    else if (message.type === types.invocation) void invoke(methods, message)
    else if (message.type === types.close) socket.close()
  }

  function shakeHands({ protocol }: Record<string, unknown>) {
    if (protocol !== 'json') throw new Error('Another protocol')
    send({})
    const pings = setInterval(() => send({ type: types.ping }), MILLISECONDS_BETWEEN_PINGS)
    socket.once('close', () => clearInterval(pings))
    methods = connect({
      send: (target, ...args) => send({ type: types.invocation, target, arguments: args }),
      onClose: listener => socket.once('close', listener),
    })
  }

  async function invoke(
    known: HubMethods,
    { target, invocationId, arguments: args }: Record<string, unknown>,
  ) {
    const complete = (outcome: object) =>
      invocationId && send({ type: types.completion, invocationId, ...outcome })
    try {
      if (typeof target !== 'string' || !Object.hasOwn(known, target) || !Array.isArray(args)) {
        throw new Refusal(404, 'There is no such method.')
      }
      complete({ result: await known[target](...args) })
    } catch (error) {
      if (!(error instanceof Refusal)) console.error('Unable to answer at a hub', error)
      complete({ error: error instanceof Refusal ? error.message : 'The service has failed.' })
    }
  }
}
