import { timingSafeEqual } from 'node:crypto'
import type { IncomingMessage } from 'node:http'

export const secretCookie = 'shell'

/**
 * The loopback port is open to every program and every web page on this machine, and behind it lie the user's files.
 * Only our own pages know the secret; the other checks keep pages out that try to borrow it.
 */
export function isFromOwnPage({ headers }: IncomingMessage, host: string, secret: string): boolean {
  const { origin } = headers
  if (headers.host !== host || (origin !== undefined && origin !== `http://${host}`)) return false
  const cookies = (headers.cookie ?? '').split('; ')
  return cookies.some(cookie => isSame(cookie, `${secretCookie}=${secret}`))
}

export function isSame(text: string, expected: string): boolean {
  const [one, other] = [Buffer.from(text), Buffer.from(expected)]
  return one.length === other.length && timingSafeEqual(one, other)
}
