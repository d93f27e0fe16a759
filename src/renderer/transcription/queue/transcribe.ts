import { Settings } from '../../foundation/settings/Settings'
import { shouldChunkTranscription } from '../recognizers/providers'
import { SpeechEngineFactory } from '../recognizers/SpeechEngineFactory'
import { type Recognizers, SegmentTranscriberQueue, type TranscriptionOrder } from './SegmentTranscriberQueue'
import type { ResultChunk } from './scrunch'
import { createSegments, getChunkDuration, minChunkDuration, type Segment } from './segments'

/** The one way from finished sound to its words. It gives one chunk, unless some words stay scrunched. */
export async function transcribe(
  order: TranscriptionOrder,
  recognizers: Recognizers = new SpeechEngineFactory(),
): Promise<ResultChunk[]> {
  if (Settings.errorSimulation.failTranscriptionFromVendor) {
    throw new Error('This is a simulated error in segment-transcriber-queue.')
  }
  const begin = Date.now()
  try {
    return await transcribeFast(order, recognizers)
  } finally {
    console.info(`FastTranscription: ${Date.now() - begin} ms`)
  }
}

const isScrunched = (chunk: ResultChunk) => chunk.hasTranscriptScrunch

async function transcribeFast(order: TranscriptionOrder, recognizers: Recognizers): Promise<ResultChunk[]> {
  const { startTime, duration } = order
  const run = (segments: Segment[]) => new SegmentTranscriberQueue(order, segments, recognizers).processJobs()
  const segmentDuration = shouldChunkTranscription() ? getChunkDuration(duration) : duration
  const chunks = await run(createSegments(startTime, duration, segmentDuration, minChunkDuration))
  if (!chunks.some(isScrunched)) return chunks

  console.info('Attempting retranscription of scrunched ranges...')
  const again = await run(chunks.filter(isScrunched).map(({ start, end }) => [start, end]))
  if (again.some(isScrunched)) {
    console.warn('Scrunched retranscription failed')
    return chunks
  }
  const findNewItems = ({ start, end }: ResultChunk) =>
    again[0].transcriptItems.filter(item => start <= item.start.userTime && item.start.userTime < end)
  const transcriptItems = chunks.flatMap(chunk =>
    isScrunched(chunk) ? findNewItems(chunk) : chunk.transcriptItems,
  )
  return [{ transcriptItems, start: startTime, end: startTime + duration, hasTranscriptScrunch: false }]
}
