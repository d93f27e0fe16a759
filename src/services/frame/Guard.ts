import type { IncomingMessage } from 'node:http'
import type { Access } from './Service'
import type { Tokens } from './Tokens'

/** The port is open to every program and every web page on this computer. This tells who is served. */
export class Guard {
  private readonly host: string
  private readonly pageOrigin: string
  private readonly tokens: Tokens

  constructor(origin: string, pageOrigin: string, tokens: Tokens) {
    this.host = new URL(origin).host
    this.pageOrigin = pageOrigin
    this.tokens = tokens
  }

  /** A web page betrays itself by its origin, or by the name that it has pointed at this computer. */
  isForeign({ headers: { host, origin } }: IncomingMessage): boolean {
    return host !== this.host || (origin !== undefined && origin !== this.pageOrigin)
  }

  async admits(access: Access, token: string | undefined): Promise<boolean> {
    return access === 'anyone' || (token !== undefined && this.tokens.isValid(token, access))
  }
}

export const findRequestToken = ({ headers }: IncomingMessage) =>
  headers.authorization?.match(/^(?:Bearer|Token) (\S+)$/i)?.[1]

/** A browser can't give a socket headers: the token comes in the address, or as the protocol after "token". */
export const findSocketToken = (request: IncomingMessage, address: URL) =>
  findRequestToken(request) ??
  address.searchParams.get('access_token') ??
  request.headers['sec-websocket-protocol']?.match(/^(?:token|bearer), *([^\s,]+)$/)?.[1]
