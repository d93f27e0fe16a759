import type { HttpBindings } from '@hono/node-server'
import type { Context } from 'hono'
import type { WebSocket } from 'ws'
import type { ServicesSetup } from '../host/ServicesSetup'
import type { Tokens } from './Tokens'

/**
 * Adds its routes, once, when the process starts. Whatever computes for long runs off this thread (see `programs.ts`):
 * a refresh of the tokens that has to wait 15 seconds signs the user out.
 */
export type Service = (routes: Routes, context: ServiceContext) => void

export interface ServiceContext {
  /** Where the services are reached, such as "http://127.0.0.1:40123". */
  readonly origin: string
  /**
   * For uploads and results; only this user can enter it. It is emptied when the process starts and ends, but a
   * service removes what belongs to a job as soon as that is fetched or given up.
   */
  readonly workFolder: string
  readonly account: ServicesSetup['account']
  readonly shortcuts: ServicesSetup['shortcuts']
  readonly tokens: Tokens
  /** The challenge of the sign-in that the application has started last. */
  getAnnouncedChallenge(): string | undefined
  /** For stopping timers, threads and programs. */
  onEnd(stop: () => unknown): void
}

/** Paths may hold parameters, as in "/jobs/:id"; those of sockets may not. */
export interface Routes {
  get(path: string, answer: Answer, options?: RouteOptions): void
  post(path: string, answer: Answer, options?: RouteOptions): void
  put(path: string, answer: Answer, options?: RouteOptions): void
  delete(path: string, answer: Answer, options?: RouteOptions): void
  socket(path: string, answer: (socket: WebSocket, address: URL) => void, options?: RouteOptions): void
}

export type Call = Context<{ Bindings: HttpBindings }>
/** Throw a `Refusal` for a request that is wrong. Any other error is logged and answered with 500. */
export type Answer = (call: Call) => Response | Promise<Response>

/**
 * Whose token a route asks for: the signed-in user's, or one that the token service has handed out for recognition.
 * Foreign host names and origins are refused in any case, but "anyone" includes the other users of this computer.
 */
export type Access = 'user' | 'transcription' | 'anyone'

export interface RouteOptions {
  /** Default: "user". */
  access?: Access
  /** Of a body, or of a socket's message. Default: 1 MiB. */
  maxBytes?: number
}
