import { createWriteStream } from 'node:fs'
import { pipeline } from 'node:stream/promises'

/**
 * Writes a new file, and gives its size. Also fails only when the file is closed: until then it may still be on its way to
 * being made, and would come back after its removal.
 */
export async function pipeIntoFile(
  content: AsyncIterable<Uint8Array>,
  path: string,
  options: { flags?: string; mode?: number } = {},
): Promise<number> {
  const file = createWriteStream(path, options)
  const closed = new Promise<void>(resolve => file.once('close', resolve))
  await pipeline(content, file).finally(() => closed)
  return file.bytesWritten
}
