import type { NodeShim, TextEncodingOfBytes } from '../system/nodeShim'

/** The shim's byte buffers, the same in every process. */
export const buffer: NodeShim['buffer'] = {
  alloc: size => new Uint8Array(size),
  from: bytes => new Uint8Array(bytes),
  fromString: text => new TextEncoder().encode(text),
}

export function encodeBytes(bytes: Uint8Array, encoding: TextEncodingOfBytes): string {
  if (encoding === 'hex') return Array.from(bytes, byte => byte.toString(16).padStart(2, '0')).join('')
  const base64 = btoa(toBinaryText(bytes))
  if (encoding === 'base64') return base64
  return base64.replaceAll('+', '-').replaceAll('/', '_').replace(/=+$/, '')
}

// In pieces: a call takes some ten thousand arguments at most.
function toBinaryText(bytes: Uint8Array) {
  const pieceLength = 8192
  let text = ''
  for (let start = 0; start < bytes.length; start += pieceLength) {
    text += String.fromCharCode(...bytes.subarray(start, start + pieceLength))
  }
  return text
}
