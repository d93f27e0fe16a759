import { once } from 'node:events'
import { mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, expect, test, vi } from 'vitest'
import { Download, describeDownloadFailure } from './Download'

vi.mock('node:timers/promises', () => ({ setTimeout: async () => {} }))

interface Answer {
  readonly status?: number
  readonly etag?: string
  readonly knowsRanges?: boolean
  /** After so many bytes, the connection breaks off. */
  readonly breaksAfter?: number
}

const folder = mkdtempSync(join(tmpdir(), 'downloads-'))
const file = Buffer.from('Every word of it')
let answers: Answer[] = []
const server = createServer((request, response) => {
  // The last one is given from then on.
  const answer = answers.length > 1 ? answers.shift()! : answers[0]
  const { status = 200, etag = '', knowsRanges, breaksAfter = file.length } = answer
  if (!breaksAfter) return void response.destroy()
  const start = knowsRanges ? Number(/\d+/.exec(request.headers.range ?? '0')) : 0
  response.writeHead(start ? 206 : status, { etag })
  if (start + breaksAfter >= file.length) response.end(file.subarray(start))
  else response.write(file.subarray(start, start + breaksAfter), () => response.destroy())
}).listen(0, '127.0.0.1')
await once(server, 'listening')
const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}/`

afterAll(() => {
  server.close()
  rmSync(folder, { recursive: true })
})

test.each<[string, Answer[], string]>([
  ['is busy for a moment', [{ status: 429 }, { status: 503 }, {}], 'whole'],
  ['hangs up after its first answer', [{ status: 500 }, { breaksAfter: 0 }, {}], 'whole'],
  ['breaks off at times', [{ breaksAfter: 2, knowsRanges: true }], 'whole'],
  ['begins anew', [{ breaksAfter: 5 }, { breaksAfter: 3 }, { breaksAfter: 9 }, {}], 'whole'],
  ['never gets further', [{ breaksAfter: 5 }], 'the connection broke off'],
  ['stays busy', [{ status: 503 }], 'the server has answered 503'],
  ['refuses', [{ status: 403 }, {}], 'the server has answered 403'],
  ['lacks the file', [{ status: 404 }, {}], 'words is missing at the server'],
  ['has another file by then', [{ breaksAfter: 5, etag: 'old' }, {}], 'the file was replaced meanwhile'],
  ["isn't there", [{ breaksAfter: 0 }, {}], 'the connection broke off'],
])('a server that %s', async (_, ways, outcome) => {
  answers = ways
  const download = new Download(() => {})
  const saving = download.save(address, join(folder, 'words')).then(() => 'whole', describeDownloadFailure)
  expect(await saving).toBe(outcome)
  if (outcome === 'whole') expect(readFileSync(join(folder, 'words'))).toEqual(file)
  download.end()
})
