import { readSync } from 'node:fs'

/** Fewer bytes than asked for at the file's end. */
export function readAt(file: number, position: number, length: number): Buffer {
  const bytes = Buffer.alloc(length)
  return bytes.subarray(0, readSync(file, bytes, 0, length, position))
}
