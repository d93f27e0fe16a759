// Making a `Blob` copies its bytes. For an hour of sound that holds the page up for seconds, unless it goes in pieces.
import { type CancelToken, throwIfCanceled } from './cancellation'
import { sleep } from './scheduling'

const BYTES_OF_CHUNK = 2 ** 17
const CHUNKS_BETWEEN_YIELDS = 32

/** Without copying them. */
export function streamOf(bytes: Uint8Array): ReadableStream<Uint8Array> {
  return new ReadableStream({
    start(stream) {
      for (let start = 0; start < bytes.length; start += BYTES_OF_CHUNK)
        stream.enqueue(bytes.subarray(start, start + BYTES_OF_CHUNK))
      stream.close()
    },
  })
}

/** All bytes of the stream. It lets the page draw in between, also when the stream never has to wait. */
export async function readStreamChunks(
  stream: ReadableStream<Uint8Array>,
  token: CancelToken,
): Promise<Blob> {
  const pieces: Blob[] = []
  const chunks: Uint8Array<ArrayBuffer>[] = []
  throwIfCanceled(token)
  // Leaving the loop early cancels the stream, and with it whatever encodes for it.
  for await (const chunk of stream) {
    if (chunks.push(chunk as Uint8Array<ArrayBuffer>) === CHUNKS_BETWEEN_YIELDS) {
      pieces.push(new Blob(chunks.splice(0)))
      await sleep(0)
    }
    throwIfCanceled(token)
  }
  return new Blob([...pieces, ...chunks])
}
