import { mkdir, rename, rm } from 'node:fs/promises'
import { dirname } from 'node:path'

/** Told as a download advances. `total` grows while further files are begun. */
export type ShowProgress = (bytes: number, total: number) => void

/** Without a network, a start must not wait longer than this. */
const FIRST_ANSWER_MILLISECONDS = 5000
const STALL_MILLISECONDS = 30_000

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

/** Requests that belong together. They are given up when nothing arrives for a while. */
export class Download {
  private readonly cancellation = new AbortController()
  private readonly showProgress: ShowProgress
  private watchdog: NodeJS.Timeout | undefined
  private bytes = 0
  private total = 0

  constructor(showProgress: ShowProgress) {
    this.showProgress = showProgress
  }

  readonly fetch = async (address: string | URL, options?: RequestInit): Promise<Response> => {
    this.watch(this.watchdog ? STALL_MILLISECONDS : FIRST_ANSWER_MILLISECONDS)
    const response = await fetch(address, { ...options, signal: this.cancellation.signal })
    this.watch(STALL_MILLISECONDS)
    if (response.status !== 200 || !response.body) return response
    this.total += Number(response.headers.get('content-length'))
    const counter = new TransformStream<Uint8Array, Uint8Array>({
      transform: (chunk, next) => {
        this.watch(STALL_MILLISECONDS)
        this.bytes += chunk.length
        this.showProgress(this.bytes, Math.max(this.bytes, this.total))
        next.enqueue(chunk)
      },
    })
    return new Response(response.body.pipeThrough(counter), response)
  }

  end(): void {
    clearTimeout(this.watchdog)
    this.cancellation.abort()
  }

  private watch(milliseconds: number) {
    clearTimeout(this.watchdog)
    this.watchdog = setTimeout(() => this.cancellation.abort(new Error('no answer')), milliseconds).unref()
  }
}

/** `fill` works beside the folder and gives what is to become it. So the folder is whole, or isn't there. */
export async function downloadFolder(
  folder: string,
  showProgress: ShowProgress,
  fill: (download: Download, unfinished: string) => Promise<string>,
): Promise<void> {
  const unfinished = `${folder}.partial`
  const remove = (path: string) => rm(path, { recursive: true, force: true, maxRetries: 5 })
  const download = new Download(showProgress)
  try {
    await remove(unfinished)
    await mkdir(dirname(folder), { recursive: true })
    const filled = await fill(download, unfinished)
    await remove(folder)
    await rename(filled, folder)
  } finally {
    download.end()
    await remove(unfinished)
  }
}
