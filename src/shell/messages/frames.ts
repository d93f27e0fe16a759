import { decode, encode } from './encoding'

/**
 * One message on the socket: plain text, or with bytes: the lengths of the parts (count first, 32 bits each), the
 * text, the bytes.
 */
export function toFrame(value: unknown): string | Uint8Array<ArrayBuffer> {
  const buffers: Uint8Array[] = []
  const text = encode(value, buffers)
  if (!buffers.length) return text

  const parts = [new TextEncoder().encode(text), ...buffers]
  const lengths = Uint32Array.from([parts.length, ...parts.map(part => part.length)])
  const frame = new Uint8Array(parts.reduce((size, part) => size + part.length, lengths.byteLength))
  frame.set(new Uint8Array(lengths.buffer))
  let position = lengths.byteLength
  for (const part of parts) {
    frame.set(part, position)
    position += part.length
  }
  return frame
}

/** The received values share the memory of `frame`. */
export function fromFrame(frame: string | ArrayBuffer): unknown {
  if (typeof frame === 'string') return decode(frame)
  const [count] = new Uint32Array(frame, 0, 1)
  let position = 4 * (count! + 1)
  const parts = Array.from(new Uint32Array(frame, 4, count), length => {
    const part = new Uint8Array(frame, position, length)
    position += length
    return part
  })
  return decode(new TextDecoder().decode(parts[0]), parts.slice(1))
}
