import { createReadStream } from 'node:fs'
import { stat } from 'node:fs/promises'
import type { IncomingMessage, ServerResponse } from 'node:http'
import { pipeline } from 'node:stream/promises'
import { getContentType } from './contentTypes'

/** Streams a file, or the part that the page asked for. A file that the page still has isn't sent again. */
export async function sendFile(
  request: IncomingMessage,
  response: ServerResponse,
  file: string,
  status: number,
  headers: Record<string, string>,
) {
  const facts = await stat(file).catch(() => undefined)
  if (!facts?.isFile()) {
    // Without the headers, which may tell the browser to keep the answer.
    response.writeHead(404).end()
    return
  }

  const { size, mtimeMs } = facts
  const tag = `"${size.toString(36)}-${mtimeMs.toString(36)}"`
  const own = {
    'accept-ranges': 'bytes',
    'cache-control': 'no-cache',
    'content-type': getContentType(file),
    etag: tag,
  }
  const common = { ...own, ...headers }
  if (request.headers['if-none-match'] === tag) {
    response.writeHead(304, common).end()
    return
  }

  const range = readRange(request.headers.range, size)
  if (range === 'outside') {
    response.writeHead(416, { ...common, 'content-range': `bytes */${size}` }).end()
    return
  }
  const { start, end } = range ?? { start: 0, end: size - 1 }
  response.writeHead(range ? 206 : status, {
    ...common,
    'content-length': end - start + 1,
    ...(range && { 'content-range': `bytes ${start}-${end}/${size}` }),
  })
  if (request.method === 'HEAD' || !size) response.end()
  else await pipeline(createReadStream(file, { start, end }), response)
}

/** The bytes that a header such as `bytes=100-199`, `bytes=100-` or `bytes=-100` names; several ranges mean all. */
export function readRange(header: string | undefined, size: number) {
  const [, first, last] = /^bytes=(\d*)-(\d*)$/.exec(header ?? '') ?? []
  if (first === undefined || last === undefined || !(first || last)) return undefined
  const start = first ? Number(first) : Math.max(0, size - Number(last))
  const end = first && last ? Math.min(Number(last), size - 1) : size - 1
  return start <= end ? { start, end } : ('outside' as const)
}
