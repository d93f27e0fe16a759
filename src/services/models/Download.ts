import { createHash } from 'node:crypto'
import { mkdir } from 'node:fs/promises'
import { basename, dirname } from 'node:path'
import { ReadableStream as NodeStream } from 'node:stream/web'
import { setTimeout as pause } from 'node:timers/promises'
import { pipeIntoFile } from '../frame/pipeIntoFile'

/** Told as a download advances. `total` grows while further files are begun. */
export type ShowProgress = (bytes: number, total: number) => void

/** Without a network, a start must not wait longer than this. */
const FIRST_ANSWER_MILLISECONDS = 5000
const STALL_MILLISECONDS = 30_000
/** Before a further try. */
const PAUSES = [500, 1500, 4000]

const reasons: Readonly<Record<string, string>> = {
  EAI_AGAIN: 'there is no connection to the internet',
  ENOTFOUND: 'there is no connection to the internet',
  ECONNREFUSED: 'the connection was refused',
  ECONNRESET: 'the connection broke off',
  UND_ERR_SOCKET: 'the connection broke off',
  ENOSPC: 'the disk is full',
}

/** In a few words, for a person. */
export function describeDownloadFailure(error: unknown): string {
  const { code, message } = ((error as Error).cause ?? error) as NodeJS.ErrnoException
  return code ? (reasons[code] ?? code) : message.split('\n')[0]
}

/** Requests that belong together. What a busy server or a broken connection withholds is asked for again a few times. */
export class Download {
  private readonly cancellation = new AbortController()
  private readonly showProgress: ShowProgress
  private hasAnswer = false
  private bytes = 0
  private total = 0

  constructor(showProgress: ShowProgress) {
    this.showProgress = showProgress
  }

  /** Every answer but the file and "not found" is a failure. */
  readonly fetch = async (address: string | URL, options?: RequestInit): Promise<Response> => {
    const response = await this.ask(address, options, new Patience())
    if (response.status !== 200 || !response.body) return response
    return new Response(NodeStream.from(this.read(address, response)) as ReadableStream, response)
  }

  /** A file whose sum isn't the expected one is refused. */
  async save(address: string, path: string, sha256?: string): Promise<void> {
    const { status, body } = await this.fetch(address)
    if (status !== 200 || !body) throw new Error(`${basename(path)} is missing at the server`)
    await mkdir(dirname(path), { recursive: true })
    const hash = createHash('sha256')
    async function* check(chunks: AsyncIterable<Uint8Array>) {
      for await (const chunk of chunks) {
        if (sha256) hash.update(chunk)
        yield chunk
      }
    }
    await pipeIntoFile(check(body), path)
    if (sha256 && hash.digest('hex') !== sha256) throw new Error(`${basename(path)} is not the expected file`)
  }

  end(): void {
    this.cancellation.abort()
  }

  /** Goes on where a connection broke off. */
  private async *read(address: string | URL, first: Response): AsyncGenerator<Uint8Array> {
    const patience = new Patience()
    // Not before: who only asks whether a file is there may be sent all of it.
    this.total += Number(first.headers.get('content-length'))
    let position = 0
    for (let response = first; ; ) {
      // Not every server can begin in the middle.
      let known = response.status === 206 ? 0 : position
      try {
        for await (const chunk of readBody(response.body!)) {
          const news = chunk.subarray(known)
          known -= chunk.length - news.length
          if (!news.length) continue
          patience.renew()
          position += news.length
          this.bytes += news.length
          this.showProgress(this.bytes, Math.max(this.bytes, this.total))
          yield news
        }
        return
      } catch (error) {
        await patience.wait(error, this.cancellation.signal)
      }
      response = await this.ask(address, { headers: { range: `bytes=${position}-` } }, patience)
      const isSame = response.ok && response.headers.get('etag') === first.headers.get('etag')
      if (!isSame) throw new Error('the file was replaced meanwhile')
    }
  }

  private async ask(address: string | URL, options: RequestInit | undefined, patience: Patience) {
    for (;;) {
      const answer = await this.request(address, options).catch((error: Error) => error)
      if (answer instanceof Error) {
        // Whoever has no network shouldn't wait for it.
        if (!this.hasAnswer) throw answer
        await patience.wait(answer, this.cancellation.signal)
        continue
      }
      this.hasAnswer = true
      if (answer.ok || answer.status === 404) return answer
      await answer.body?.cancel()
      const failure = new Error(`the server has answered ${answer.status}`)
      const isBusy = answer.status === 429 || answer.status >= 500
      if (!isBusy) throw failure
      await patience.wait(failure, this.cancellation.signal)
    }
  }

  private request(address: string | URL, options: RequestInit | undefined): Promise<Response> {
    const headers = new Headers(options?.headers)
    // So that a position in the file is one in what is sent.
    headers.set('accept-encoding', 'identity')
    const longest = this.hasAnswer ? STALL_MILLISECONDS : FIRST_ANSWER_MILLISECONDS
    return orStalled(fetch(address, { ...options, headers, signal: this.cancellation.signal }), longest)
  }
}

/** For failures in a row. */
class Patience {
  private failures = 0

  renew(): void {
    this.failures = 0
  }

  /** Before the next try; after too many, the failure is final. */
  async wait(failure: unknown, signal: AbortSignal): Promise<void> {
    if (this.failures === PAUSES.length || signal.aborted) throw failure
    await pause(PAUSES[this.failures++], undefined, { signal })
  }
}

async function* readBody(body: ReadableStream<Uint8Array>): AsyncGenerator<Uint8Array> {
  const reader = body.getReader()
  try {
    for (;;) {
      const { value, done } = await orStalled(reader.read(), STALL_MILLISECONDS)
      if (done) return
      yield value
    }
  } finally {
    reader.cancel().catch(() => {})
  }
}

async function orStalled<T>(promise: Promise<T>, milliseconds: number): Promise<T> {
  const stall = Promise.withResolvers<never>()
  const timer = setTimeout(() => stall.reject(new Error('no answer')), milliseconds)
  try {
    return await Promise.race([promise, stall.promise])
  } finally {
    clearTimeout(timer)
  }
}
