import { type CancelToken, throwIfCanceled } from '../../../foundation/tasks/cancellation'
import { sleep } from '../../../foundation/tasks/scheduling'

const CHUNKS_BETWEEN_YIELDS = 32

/** All bytes of the stream. It lets the page draw in between, also when the stream never has to wait. */
export async function readStream(stream: ReadableStream<Uint8Array>, token: CancelToken): Promise<Blob> {
  const chunks: Uint8Array<ArrayBuffer>[] = []
  throwIfCanceled(token)
  // Leaving the loop early cancels the stream, and with it whatever encodes for it.
  for await (const chunk of stream) {
    chunks.push(chunk as Uint8Array<ArrayBuffer>)
    if (chunks.length % CHUNKS_BETWEEN_YIELDS === 0) await sleep(0)
    throwIfCanceled(token)
  }
  return new Blob(chunks)
}
