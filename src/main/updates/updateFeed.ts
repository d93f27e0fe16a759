import { createHash, createPublicKey, verify } from 'node:crypto'
import { makeRequestAsync, ResponseError } from '../../renderer/foundation/cloud/http'

export interface UpdateFeed {
  /** A folder that holds `<channel>.json`, a `Release`, for each update channel. */
  url: string
  /** Ed25519, as PEM. */
  publicKey: string
}

/** The newest version of a channel. */
export interface Release {
  version: string
  /** The address of a zip file with the contents of the folder `dist`; it may count from the feed. */
  archive: string
  /** In bytes */
  size: number
  /** Of the archive, in hexadecimal digits. */
  sha256: string
  /** Of `getSignedText`, in Base64. */
  signature: string
}

/** Version and channel are signed too, or an old archive could be handed out as new, and a test build to everybody. */
export const getSignedText = (
  channel: string,
  { version, size, sha256 }: Pick<Release, 'version' | 'size' | 'sha256'>,
) => Buffer.from(JSON.stringify(['verbolo update', channel, version, size, sha256]))

/** Fails for a release that the owner of the key hasn't signed. */
export async function fetchRelease(feed: UpdateFeed, channel: string): Promise<Release> {
  const url = `${feed.url.replace(/\/$/, '')}/${channel}.json`
  const release = await makeRequestAsync<Release>({ url, headers: { 'cache-control': 'no-cache' } })
  const isSigned =
    typeof release?.signature === 'string' &&
    verify(
      null,
      getSignedText(channel, release),
      createPublicKey(feed.publicKey),
      Buffer.from(release.signature, 'base64'),
    )
  if (!isSigned) throw new Error('The update is refused: its signature doesn’t fit')
  return { ...release, archive: new URL(release.archive, url).href }
}

export interface DownloadProgress {
  percent: number
  transferred: number
  total: number
}

const longestSilenceMs = 60_000

/** Gives only the very bytes that were signed. Tells its progress with each whole percent. */
export async function fetchArchive(
  { archive, size, sha256 }: Release,
  token: AbortSignal,
  onProgress: (progress: DownloadProgress) => void,
): Promise<Uint8Array> {
  const request = new AbortController()
  const watchdog = setTimeout(() => request.abort(new Error('The download has stalled')), longestSilenceMs)
  try {
    const response = await fetch(archive, { signal: AbortSignal.any([token, request.signal]) })
    if (!response.ok || !response.body) throw new ResponseError(archive, response.status)
    const chunks: Uint8Array[] = []
    const hash = createHash('sha256')
    let [transferred, toldPercent] = [0, 0]
    onProgress({ percent: 0, transferred, total: size })
    for await (const chunk of response.body) {
      watchdog.refresh()
      hash.update(chunk)
      transferred += chunk.length
      if (transferred > size) break
      chunks.push(chunk)
      const percent = Math.floor((100 * transferred) / size)
      if (percent > toldPercent) onProgress({ percent, transferred, total: size })
      toldPercent = percent
    }
    if (hash.digest('hex') !== sha256) throw new Error('The update is refused: it isn’t what was signed')
    return Buffer.concat(chunks)
  } finally {
    clearTimeout(watchdog)
    request.abort()
  }
}
