import type { Call } from './Service'

/** Completes when the client is ready for more. */
export type Send<Record> = (record: Record) => Promise<void>

/**
 * Answers with one line of JSON for each record that the work sends. A failure before the first is answered like any
 * other. A later one cuts the connection: an answer that merely ended would be taken for the whole.
 */
export function sendRecords<Record>(
  call: Call,
  work: (send: Send<Record>, signal: AbortSignal) => Promise<void>,
): Promise<Response> {
  const { signal } = call.req.raw
  const { readable, writable } = new TransformStream<Uint8Array, Uint8Array>()
  const writer = writable.getWriter()
  const answer = Promise.withResolvers<Response>()
  let hasBegun = false

  function begin() {
    if (!hasBegun) answer.resolve(call.body(readable, 200, { 'Content-Type': 'application/x-ndjson' }))
    hasBegun = true
  }

  // Nobody may ever read what is waiting to be written.
  const hungUp = new Promise<void>(resolve => signal.addEventListener('abort', () => resolve()))
  const send: Send<Record> = async record => {
    signal.throwIfAborted()
    begin()
    await Promise.race([writer.write(Buffer.from(`${JSON.stringify(record)}\n`)), hungUp])
  }

  work(send, signal)
    .then(() => {
      begin()
      return writer.close()
    })
    .catch(error => {
      if (!hasBegun) return answer.reject(error)
      if (!signal.aborted) console.error(`Unable to finish the answer to ${call.req.path}`, error)
      call.env.outgoing.destroy()
    })
  return answer.promise
}
