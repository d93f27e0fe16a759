/*
 * Fetches an archive into memory while a timer reports the progress. Chunks raise the count of
 * bytes, which the timer reads at its own pace, and each chunk puts off the time limit. All ends
 * in one `finally`, whether it succeeds or not.
 */
import { ResponseError } from '../../renderer/foundation/cloud/http'
import { alignerDownloadConfig } from '../../renderer/foundation/constants'
import type { ProgressState } from '../../renderer/stores/progressState'

export type DownloadProgress = Pick<ProgressState, 'value' | 'estimatedFinish'>

const REPORT_PERIOD_MS = 100

/** Gives up when nothing arrives for a while. Its progress stays below 100, which would close the page's dialog. */
export async function downloadArchive(
  address: URL,
  model: string,
  onProgress: (progress: DownloadProgress) => void,
): Promise<Uint8Array> {
  console.debug(`Downloading ${model} model files from: ${address}`)
  const request = new AbortController()
  const giveUp = () => request.abort(new Error(`Aligner download timed out for ${model} model download`))
  const watchdog = setTimeout(giveUp, alignerDownloadConfig.alignerDownloadTimeout)
  const start = Date.now()
  let [received, total] = [0, 0]
  const reports = setInterval(() => {
    // Without a `content-length` the total stays 0 and nothing is reported.
    if (received === 0 || total === 0) return
    const done = Math.min(received / total, 0.99)
    // A quarter received after 2 seconds gives 25 and an end 8 seconds after the start.
    onProgress({ value: Math.round(100 * done), estimatedFinish: start + (Date.now() - start) / done })
  }, REPORT_PERIOD_MS)

  try {
    const response = await fetch(address, { headers: { 'Accept-Encoding': 'gzip' }, signal: request.signal })
    if (!response.ok || !response.body) throw new ResponseError(address.href, response.status)
    total = Number(response.headers.get('content-length'))
    const chunks: Uint8Array[] = []
    for await (const chunk of response.body) {
      watchdog.refresh()
      received += chunk.length
      chunks.push(chunk)
    }
    return Buffer.concat(chunks)
  } finally {
    clearTimeout(watchdog)
    clearInterval(reports)
    // Drops the connection when a refused answer was left unread.
    request.abort()
  }
}
