import { md5 } from '@noble/hashes/legacy.js'
import { sha256 } from '@noble/hashes/sha2.js'
import type { NodeShim } from '../system/nodeShim'
import { buffer, encodeBytes } from './bytes'

const algorithms = { md5, sha256 }

/** The shim's hashing and random values, worked out in the calling process. */
export const cryptography: NodeShim['crypto'] = {
  hash(data, algorithm, encoding) {
    const bytes = typeof data === 'string' ? buffer.fromString(data) : data
    return encodeBytes(algorithms[algorithm](bytes), encoding)
  },
  randomBytes: (count, encoding) => encodeBytes(crypto.getRandomValues(new Uint8Array(count)), encoding),
  randomUUID: () => crypto.randomUUID(),
}

/**
 * The MD5 of the text as 32 hexadecimal characters. Projects store it to tell which speech must be made again, so
 * it has to stay the same for ever.
 */
export const createHashForString = (text: string) => cryptography.hash(text, 'md5', 'hex')
