// The least that speaks the protocols, for tests and measurements of the service alone.
import { once } from 'node:events'
import { setTimeout } from 'node:timers/promises'
import { WebSocket } from 'ws'
import {
  ALIGNMENT_JOB_LABEL,
  builtInCaptionBase,
  captionPaths,
  type JobResult,
  type JobStatus,
  jobStatuses,
  TRANSCRIPTION_JOB_LABEL,
} from '../../../protocols/captionService'
import {
  closeStream,
  type ListenWord,
  type LiveFailure,
  type LiveResults,
  listenPath,
} from '../../../protocols/listen'
import type { TestServices } from '../../testing/startTestServices'

/** Throws for a failure status. */
export async function askCaptions(services: TestServices, path: string, body?: object) {
  const options = body && { method: 'POST', body: body instanceof FormData ? body : JSON.stringify(body) }
  const response = await services.fetch(builtInCaptionBase + path, options)
  if (!response.ok) throw new Error(`${response.status} ${await response.text()}`)
  return response.json()
}

export function sendChunk(services: TestServices, id: string, number: number | string, bytes: Uint8Array) {
  const form = new FormData()
  form.set('ChunkNumber', String(number))
  form.set('ChunkData', new Blob([new Uint8Array(bytes)]), `inputchunk_${number}`)
  return askCaptions(services, captionPaths.chunks(id), form)
}

/** In two chunks at least. */
export async function upload(services: TestServices, bytes: Uint8Array): Promise<string> {
  const created = await askCaptions(services, captionPaths.uploads, { FileName: 'file.opus' })
  const size = Math.min(10_002_432, Math.ceil(bytes.length / 2))
  const chunks = []
  for (let first = 0; first < bytes.length; first += size) {
    const chunk = bytes.subarray(first, first + size)
    chunks.push(await sendChunk(services, created.externalUploadId, chunks.length + 1, chunk))
  }
  await askCaptions(services, captionPaths.upload(created.externalUploadId), { ExpectedChunks: chunks })
  return created.storageFileLocation
}

/** With `entries` it is an alignment. */
export async function startJob(
  services: TestServices,
  sound: Uint8Array,
  language = 'en-US',
  entries?: unknown,
) {
  const grid = entries && Buffer.from(JSON.stringify({ tiers: { onlyTier: { entries } } }))
  const { id } = await askCaptions(services, captionPaths.jobs, {
    storageFileLocation: await upload(services, sound),
    supportingStorageFileLocation: grid && (await upload(services, grid as Buffer)),
    label: grid ? ALIGNMENT_JOB_LABEL : TRANSCRIPTION_JOB_LABEL,
    language,
  })
  return id as string
}

/** Throws with the message of a job that has failed. `seen` gathers the texts of its status. */
export async function fetchWords(services: TestServices, id: string, seen = new Set<string>()) {
  for (; ; await setTimeout(20)) {
    const { status, message }: JobStatus = await askCaptions(services, captionPaths.jobStatus(id))
    if (status === jobStatuses.completed) break
    if (message) throw new Error(`${status}: ${message}`)
    seen.add(status)
  }
  return ((await askCaptions(services, captionPaths.jobFile(id))) as JobResult).words
}

interface LiveSocketOptions {
  readonly language?: string
  readonly sampleRate?: number
  readonly wantsInterim?: boolean
}

export async function openLiveSocket(services: TestServices, options: LiveSocketOptions = {}) {
  const { language = 'en', sampleRate = 16_000, wantsInterim = false } = options
  const { token } = await services.tokens.issue('transcription')
  const query = `language=${language}&encoding=linear16&sample_rate=${sampleRate}&interim_results=${wantsInterim}`
  const socket = new WebSocket(`${services.origin}${listenPath}?${query}`, ['token', token])
  /** The final ones, and those that may still change. */
  const [words, interim]: ListenWord[][] = [[], []]
  const errors: string[] = []
  socket.on('message', data => {
    const message: LiveResults | LiveFailure = JSON.parse(String(data))
    if (message.type === 'Error') return void errors.push(message.message)
    const { channel, is_final } = message
    interim.splice(0)
    ;(is_final ? words : interim).push(...channel.alternatives[0].words)
  })
  const closed = once(socket, 'close').then(([code, reason]) => ({ code, reason: String(reason) }))
  await once(socket, 'open')
  const stop = () => {
    socket.send(JSON.stringify(closeStream))
    return closed
  }
  return { socket, words, interim, errors, closed, stop }
}
