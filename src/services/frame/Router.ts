import { createServer, type IncomingMessage, type Server, STATUS_CODES } from 'node:http'
import type { Duplex } from 'node:stream'
import { getRequestListener, type HttpBindings } from '@hono/node-server'
import { Hono } from 'hono'
import { bodyLimit } from 'hono/body-limit'
import { cors } from 'hono/cors'
import type { WebSocket } from 'ws'
import { findRequestToken, findSocketToken, type Guard } from './Guard'
import { Refusal } from './Refusal'
import type { Access, Answer, RouteOptions, Routes } from './Service'

const defaults: Required<RouteOptions> = { access: 'user', maxBytes: 2 ** 20 }

/** A body that doesn't tell its length could only be limited by reading all of it. */
function hasBody({ headers }: IncomingMessage): boolean {
  if ('transfer-encoding' in headers) throw new Refusal(411, 'The length of the body is missing.')
  return 'content-length' in headers
}

type SocketAnswer = (socket: WebSocket, address: URL) => void

/** Takes the services' routes, and lets no request reach one before it has passed the guard. */
export class Router implements Routes {
  /** Is handed its connections: it doesn't listen itself. */
  readonly server: Server
  readonly list: { method: string; path: string; access: Access }[] = []
  private readonly guard: Guard
  private readonly app = new Hono<{ Bindings: HttpBindings }>()
  private readonly sockets = new Map<string, Required<RouteOptions> & { answer: SocketAnswer }>()

  constructor(guard: Guard, pageOrigin: string) {
    this.guard = guard
    this.app
      .use(async (call, next) => (guard.isForeign(call.env.incoming) ? call.body(null, 403) : next()))
      // Also on errors: without these headers the page can't tell a refusal from a service that is gone.
      .use(cors({ origin: pageOrigin, maxAge: 7200, exposeHeaders: ['*'] }))
      .use(async (call, next) => {
        await next()
        call.header('Cache-Control', 'no-store')
        call.header('X-Content-Type-Options', 'nosniff')
      })
      .notFound(call => call.json({ error: 'No such address.' }, 404))
      .onError((error, call) => {
        if (error instanceof Refusal) return call.json({ error: error.message }, error.status)
        if (!call.req.raw.signal.aborted) console.error(`Unable to answer ${call.req.path}`, error)
        return call.json({ error: 'The service has failed.' }, 500)
      })

    this.server = createServer(getRequestListener(this.app.fetch, { overrideGlobalObjects: false }))
    // The client may send a request in the moment in which an idle connection is closed, and would lose it.
    this.server.keepAliveTimeout = 0
    this.server.on('upgrade', (request, connection, head) => {
      // Whoever knocks may hang up at any moment.
      connection.on('error', () => {})
      this.upgrade(request, connection, head).catch(error => {
        console.error('Unable to open a socket', error)
        connection.destroy()
      })
    })
  }

  get = this.adderFor('GET')
  post = this.adderFor('POST')
  put = this.adderFor('PUT')
  delete = this.adderFor('DELETE')

  socket(path: string, answer: SocketAnswer, options?: RouteOptions) {
    this.sockets.set(path, { ...this.note('SOCKET', path, options), answer })
  }

  private adderFor(method: string) {
    return (path: string, answer: Answer, options?: RouteOptions) => {
      const { access, maxBytes } = this.note(method, path, options)
      const limit = bodyLimit({
        maxSize: maxBytes,
        onError: call => call.json({ error: 'The request is too large.' }, 413),
      })
      this.app.on(
        method,
        path,
        async (call, next) => {
          if (await this.guard.admits(access, findRequestToken(call.env.incoming))) return next()
          throw new Refusal(401, 'A valid token is needed.')
        },
        // The limit fails on a request that could have a body but has none, such as a DELETE.
        (call, next) => (hasBody(call.env.incoming) ? limit(call, next) : next()),
        answer,
      )
    }
  }

  private note(method: string, path: string, options?: RouteOptions) {
    if (this.list.some(route => route.method === method && route.path === path)) {
      throw new Error(`Two services answer ${method} ${path}`)
    }
    const filled = { ...defaults, ...options }
    this.list.push({ method, path, access: filled.access })
    return filled
  }

  private async upgrade(request: IncomingMessage, connection: Duplex, head: Buffer) {
    const refuse = (status: number) =>
      void connection.end(`HTTP/1.1 ${status} ${STATUS_CODES[status]}\r\nConnection: close\r\n\r\n`, () =>
        connection.destroy(),
      )
    if (this.guard.isForeign(request)) return refuse(403)
    const address = URL.parse(request.url!, `http://${request.headers.host}`)
    const route = address && this.sockets.get(address.pathname)
    if (!route) return refuse(404)
    if (!(await this.guard.admits(route.access, findSocketToken(request, address)))) return refuse(401)
    address.searchParams.delete('access_token')

    const { WebSocketServer } = await import('ws')
    const opener = new WebSocketServer({ noServer: true, clientTracking: false, maxPayload: route.maxBytes })
    opener.handleUpgrade(request, connection, head, socket => {
      // The socket closes itself after an error; one that nobody hears would end the process.
      socket.on('error', () => {})
      route.answer(socket, address)
    })
  }
}
