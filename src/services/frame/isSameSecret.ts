import { hash, timingSafeEqual } from 'node:crypto'

/** Takes as long for a near miss as for any other. */
export const isSameSecret = (given: unknown, secret: string) =>
  typeof given === 'string' &&
  timingSafeEqual(hash('sha256', given, 'buffer'), hash('sha256', secret, 'buffer'))
