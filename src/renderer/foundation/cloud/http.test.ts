/*
 * Runs the request helpers against a real HTTP server on the loopback address, so statuses,
 * headers and bodies pass through the actual `fetch`. The server starts once before the tests,
 * picks its answer by path, and is closed after the last test. Only the test of slow answers
 * replaces `fetch`, with a stream that it feeds by hand under fake timers. Spies are restored
 * after each test, so a silenced console doesn't carry over to the next.
 */
import { createServer, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, afterEach, beforeAll, expect, onTestFinished, test, vi } from 'vitest'
import { makeRequestAsync, ResponseError, timeoutableFetch } from './http'

const answers: Record<string, [status: number, body?: string]> = {
  '/json': [200, '{"a":1}'],
  '/empty': [204],
  '/text': [200, 'hello'],
  '/error': [200, '{"error":"no"}'],
  '/no-error': [200, '{"error":null}'],
  '/missing': [404, '{"a":1}'],
  '/unchanged': [304],
}
let server: Server
let origin: string

beforeAll(async () => {
  server = createServer(async (request, response) => {
    const url = request.url!
    // The request stays open without an answer, so only a time-out or an abort of the caller can
    // end it.
    if (url === '/silent') return
    // Promises 100 bytes but cuts the connection after five: the status is a success, and the
    // failure shows only while the body is read.
    if (url === '/broken') {
      response.writeHead(200, { 'Content-Length': 100 }).write('{"a":', () => response.destroy())
      return
    }
    let body = ''
    for await (const chunk of request.setEncoding('utf8')) body += chunk
    const echo = JSON.stringify({ type: request.headers['content-type'], body })
    const [status, answer] = url === '/echo' ? [200, echo] : answers[url]!
    response.writeHead(status).end(answer)
  })
  await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve))
  origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
})

afterEach(() => vi.restoreAllMocks())

afterAll(() => {
  // `close` alone would wait for connections that are still open.
  server.closeAllConnections()
  server.close()
})

test.each([
  ['/json', { a: 1 }],
  ['/empty', null],
  ['/text', null],
  ['/no-error', { error: null }],
])('%s answers its JSON or null', async (path, expected) => {
  vi.spyOn(console, 'info').mockReturnValue()
  expect(await makeRequestAsync({ url: origin + path })).toEqual(expected)
})

test.each([
  ['/missing', 404],
  ['/unchanged', 304],
  ['/error', 200],
])('%s fails with its status', async (path, status) => {
  const url = origin + path
  const error = await makeRequestAsync({ url }).catch(error => error)
  expect(error).toBeInstanceOf(ResponseError)
  expect(error).toMatchObject({ url, status, message: `Failed to request ${url} with status ${status}` })
})

test('an answer that breaks off is a failure, not an empty answer', async () => {
  await expect(makeRequestAsync({ url: `${origin}/broken` })).rejects.toThrow()
})

test('a slow answer may go on for long, but not stall', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  // With `}` four pieces take 56 seconds in all, yet no gap reaches the default limit of 15. With
  // the empty end, 14 seconds and then one more pass after the `1`, which is exactly the limit.
  for (const end of ['}', '']) {
    const { readable, writable } = new TransformStream<Uint8Array, Uint8Array>()
    vi.spyOn(globalThis, 'fetch').mockResolvedValue(new Response(readable))
    // The `catch` is attached at once, because the rejection comes while the timers are being
    // advanced, before `outcome` is awaited.
    const outcome = makeRequestAsync({ url: '/slow' }).catch(error => error.code)
    const writer = writable.getWriter()
    for (const piece of ['{"a"', ':', '1', end].filter(Boolean)) {
      void writer.write(new TextEncoder().encode(piece))
      await vi.advanceTimersByTimeAsync(14_000)
    }
    if (end) void writer.close()
    else await vi.advanceTimersByTimeAsync(1000)
    expect(await outcome).toEqual(end ? { a: 1 } : 'ETIMEDOUT')
  }
})

test('sends JSON, forms in order, and no body without either', async () => {
  const send = (options: object) =>
    makeRequestAsync<{ type?: string; body: string }>({ url: `${origin}/echo`, method: 'POST', ...options })
  // The caller's own content type must give way to that of JSON.
  const json = { json: true, body: { a: 'ü' }, headers: new Headers({ 'content-type': 'text/plain' }) }
  expect(await send(json)).toEqual({ type: 'application/json', body: '{"a":"ü"}' })
  expect(await send({ body: 'lost' })).toEqual({ type: undefined, body: '' })
  const form = await send({ formData: { second: '2', first: '1' } })
  expect(form!.type).toContain('multipart/form-data')
  expect(form!.body).toMatch(/name="second"\s+2\s.*name="first"\s+1\s/s)
})

test('a silent server and a caller who gives up each end the request in their way', async () => {
  const info = vi.spyOn(console, 'info').mockReturnValue()
  const url = `${origin}/silent`
  const caller = new AbortController()
  await expect(timeoutableFetch(url, { timeout: 20, signal: caller.signal })).rejects.toMatchObject({
    code: 'ETIMEDOUT',
    message: `Timeout making fetch call to url ${url}`,
  })
  const waiting = makeRequestAsync({ url, signal: caller.signal })
  caller.abort()
  await expect(waiting).rejects.toMatchObject({ name: 'AbortError' })
  // Only the aborted call has logged: `timeoutableFetch` itself doesn't, and the last request
  // below suppresses it.
  expect(info).toHaveBeenCalledTimes(1)
  await expect(makeRequestAsync({ url, timeout: 20, suppressErrorLogging: true })).rejects.toThrow('Timeout')
  expect(info).toHaveBeenCalledTimes(1)
})
