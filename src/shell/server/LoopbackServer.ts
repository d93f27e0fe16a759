import { randomBytes } from 'node:crypto'
import { once } from 'node:events'
import type { IncomingMessage, Server, ServerResponse } from 'node:http'
import { type AddressInfo, createServer, type Socket } from 'node:net'
import { pipeline } from 'node:stream/promises'
import type { WebSocket, WebSocketServer } from 'ws'
import type { PageRequest, PageResponse, ShellLog, ShellPages } from '../Shell'
import { isFromOwnPage } from './requestGuard'
import { sendFile } from './sendFile'

type Answer = (request: PageRequest) => PageResponse | Promise<PageResponse>

/**
 * An empty page that anybody may have: the browser starts with it. Because it is isolated as our pages are, the first
 * of them finds a process that it can use.
 */
export const blankPath = '/.shell/blank'

const isolation = {
  'cross-origin-embedder-policy': 'credentialless',
  'cross-origin-opener-policy': 'same-origin',
}

/** Serves the pages of this process, and nobody else. */
export class LoopbackServer implements ShellPages {
  readonly host: string
  readonly origin: string
  readonly secret = randomBytes(32).toString('base64url')
  private readonly log: ShellLog
  private readonly listener = createServer({ allowHalfOpen: true, noDelay: true }, socket =>
    this.getServer().emit('connection', socket),
  )
  private server: Server | undefined
  private refusedCount = 0
  private sockets: Promise<WebSocketServer> | undefined
  private readonly answers = new Map<string, Answer>()
  private readonly socketAnswers = new Map<string, (socket: WebSocket, query: URLSearchParams) => void>()
  private getHeaders: (request: PageRequest) => Record<string, string> = () => ({})

  constructor(id: string, log: ShellLog) {
    this.host = `${id}.localhost`
    this.origin = `http://${this.host}`
    this.log = log
  }

  /** Starts listening on a free port of this machine alone, and returns it. */
  async listen(): Promise<number> {
    this.listener.listen(0, '127.0.0.1')
    await once(this.listener, 'listening')
    // Ready long before the first page asks, and not in the way of the browser's start.
    this.sockets = import('ws').then(ws => new ws.WebSocketServer({ noServer: true, maxPayload: 2 ** 31 }))
    return (this.listener.address() as AddressInfo).port
  }

  close() {
    void this.sockets?.then(sockets => {
      for (const socket of sockets.clients) socket.terminate()
    })
    this.listener.close()
    this.server?.closeAllConnections()
  }

  serve(prefix: string, answer: Answer) {
    this.answers.set(prefix, answer)
    return () => {
      if (this.answers.get(prefix) === answer) this.answers.delete(prefix)
    }
  }

  serveSocket(path: string, answer: (socket: WebSocket, query: URLSearchParams) => void) {
    this.socketAnswers.set(path, answer)
  }

  setHeaderPolicy(policy: (request: PageRequest) => Record<string, string>) {
    this.getHeaders = policy
  }

  /** Made for the first connection: loading all that belongs to it would hold up the browser's start. */
  private getServer(): Server {
    if (this.server) return this.server
    const http = process.getBuiltinModule('node:http')
    const server = http.createServer((request, response) => void this.receive(request, response))
    // A page may wait for a dialog, or ask again after an hour on the same connection.
    server.requestTimeout = 0
    server.keepAliveTimeout = 0
    server.on('upgrade', (request, socket: Socket, head) => void this.upgrade(request, socket, head))
    this.server = server
    return server
  }

  private async upgrade(request: IncomingMessage, socket: Socket, head: Buffer) {
    // Whoever knocks may hang up at any moment.
    socket.on('error', () => {})
    // Browsers always send an origin with a socket; a request without one comes from another program.
    const isOwn = request.headers.origin !== undefined && this.mayAnswer(request)
    const { pathname, searchParams } = new URL(isOwn ? request.url! : '/', this.origin)
    const answer = this.socketAnswers.get(pathname)
    if (!isOwn || !answer) {
      socket.destroy()
      return
    }
    const sockets = await this.sockets
    sockets?.handleUpgrade(request, socket, head, opened => answer(opened, searchParams))
  }

  private async receive(request: IncomingMessage, response: ServerResponse) {
    if (request.url === blankPath) {
      response.writeHead(200, { 'content-type': 'text/html', ...isolation }).end()
      return
    }
    if (!this.mayAnswer(request)) {
      response.writeHead(403).end()
      return
    }
    const pageRequest = toPageRequest(request, response, this.origin)
    try {
      const answer = this.findAnswer(pageRequest.path)
      const { status = 200, headers, body = '' } = answer ? await answer(pageRequest) : { status: 404 }
      await send(request, response, status, { ...headers, ...this.getHeaders(pageRequest) }, body)
    } catch (error) {
      if (!pageRequest.signal.aborted) this.log.error(`Unable to answer ${pageRequest.path}`, error)
      if (response.headersSent) response.destroy()
      else response.writeHead(500).end()
    }
  }

  private mayAnswer(request: IncomingMessage): boolean {
    const isOwn = isFromOwnPage(request, this.host, this.secret)
    // Any program may knock as often as it likes: only the 1st, 10th, 100th … time gets a line, and none of its text.
    if (!isOwn && Number.isInteger(Math.log10(++this.refusedCount)))
      this.log.debug(`Foreign requests to the pages refused so far: ${this.refusedCount}`)
    return isOwn
  }

  private findAnswer(path: string): Answer | undefined {
    const prefixes = [...this.answers.keys()].filter(prefix => path.startsWith(prefix))
    return this.answers.get(
      prefixes.reduce((longest, one) => (one.length > longest.length ? one : longest), ''),
    )
  }
}

function toPageRequest(request: IncomingMessage, response: ServerResponse, origin: string): PageRequest {
  const { pathname, searchParams } = new URL(request.url!, origin)
  const abort = new AbortController()
  response.once('close', () => response.writableFinished || abort.abort())
  return {
    method: request.method!,
    path: pathname,
    query: searchParams,
    headers: request.headers as Record<string, string | undefined>,
    signal: abort.signal,
    async readBody() {
      const chunks: Buffer[] = []
      for await (const chunk of request) chunks.push(chunk)
      return new Uint8Array(Buffer.concat(chunks))
    },
  }
}

async function send(
  request: IncomingMessage,
  response: ServerResponse,
  status: number,
  headers: Record<string, string>,
  body: NonNullable<PageResponse['body']>,
) {
  if (typeof body === 'string' || body instanceof Uint8Array) {
    response.writeHead(status, {
      'cache-control': 'no-store',
      ...headers,
      'content-length': Buffer.byteLength(body),
    })
    response.end(body)
  } else if ('file' in body) {
    await sendFile(request, response, body.file, status, headers)
  } else {
    response.writeHead(status, { 'cache-control': 'no-store', ...headers })
    await pipeline(body, response)
  }
}
