import { askWorker } from './askWorker'
import type { Mp3Request } from './mp3Encoder.worker'

export interface SampleSource {
  readonly sampleRate: number
  /** Until then some samples can be silent that aren't. */
  whenReady?(): Promise<void>
  getAudioSamples(startIndex: number, count: number): Float32Array
}

export const MP3_BITRATE_KBPS = 128

/** Samples that are read and encoded at a time. */
const bufferSize = 4096

/**
 * The samples from the start to before the end as MP3 with one channel. Reads and encodes only as it is read, so that a
 * long range never lies in memory. Without a sample rate it keeps the source's.
 */
export function getMp3ReadableStream(
  source: SampleSource,
  startIndex: number,
  endIndex: number,
  sampleRate = 0,
): ReadableStream<Uint8Array> {
  const outputSampleRate = sampleRate || source.sampleRate
  let position = startIndex
  let worker: Worker | undefined
  const ask = (request: Mp3Request) => askWorker<Uint8Array>(worker!, request)
  const endWorker = () => worker?.terminate()

  async function start() {
    await source.whenReady?.()
    worker = new Worker(new URL('./mp3Encoder.worker.ts', import.meta.url), { type: 'module' })
    const sampleCount = Math.round(((endIndex - startIndex) * outputSampleRate) / source.sampleRate)
    const facts = { sampleRate: outputSampleRate, kilobitsPerSecond: MP3_BITRATE_KBPS, sampleCount }
    await ask({ kind: 'start', inputSampleRate: source.sampleRate, facts })
  }

  async function pull(controller: ReadableStreamDefaultController<Uint8Array>) {
    try {
      if (!worker) await start()
      if (position < endIndex) {
        const samples = source.getAudioSamples(position, Math.min(bufferSize, endIndex - position))
        position += bufferSize
        // Also when the encoder has no bytes yet: a stream that got nothing isn't asked again.
        controller.enqueue(await ask({ kind: 'encode', samples }))
        return
      }
      controller.enqueue(await ask({ kind: 'finish' }))
      controller.close()
      endWorker()
    } catch (error) {
      endWorker()
      throw error
    }
  }

  return new ReadableStream({ pull, cancel: endWorker }, { highWaterMark: 0 })
}

/** In millions of bytes, for a sound of that many seconds. */
export const getEstimatedMp3FileSizeMb = (duration: number, bitrateKbps: number) =>
  (duration * bitrateKbps) / 8 / 1000
