import type { Seconds } from '../../../engine/times'
import { reportErrorAsWarning } from '../../foundation/cloud/reporting/reportErrorAsWarning'
import { audioEncoding, minuteInMilliseconds } from '../../foundation/constants'
import { Settings } from '../../foundation/settings/Settings'
import { streamOf } from '../../foundation/tasks/byteStreams'
import { type CancelToken, throwIfCanceled } from '../../foundation/tasks/cancellation'
import { UserCanceledError } from '../../foundation/tasks/errors'
import { TranscriptItem } from '../../model/transcript/TranscriptItem'
import { DEFAULT_RESULT_CODE, type RecognizedWord } from '../../model/transcript/text/recognizedWords'
import { VerboloTime } from '../../model/transcript/VerboloTime'
import { getAudioDurationToProcessingDurationFactors } from '../recognizers/providers'
import type { BufferResult } from '../recognizers/Recognizer'
import type { SpeechEngineFactory } from '../recognizers/SpeechEngineFactory'
import { getProjectedCompletionTime, getTotalProgressFromTranscriptProgress } from '../transcriptionEstimates'
import {
  debugMakeScrunchRangesInAudioInPlace,
  findScrunchedTranscriptRanges,
  type ResultChunk,
  splitResultsOnScrunchRanges,
} from './scrunch'
import { maxConcurrentChunks, resolveOverlaps, type Segment } from './segments'

type PartialStatus = 'intermediate' | 'end-of-phrase' | 'end-of-transcript'

export interface TranscriptionOrder {
  readonly languageCode: string
  readonly editRate: number
  readonly startTime: Seconds
  readonly duration: Seconds
  /** As Opus. */
  getEncodedSound(start: Seconds, end: Seconds): Promise<Uint8Array<ArrayBuffer>>
  readonly cancelToken: CancelToken
  /** All words of a segment so far, whose times count from its start. */
  onPartialTranscript?(words: readonly RecognizedWord[], segment: Segment, status: PartialStatus): void
  /** The percentage is of all the work, the aligning afterwards included. */
  onProgress?(progress: { value: number | null; estimatedFinish: number }): void
}

export type Recognizers = Pick<SpeechEngineFactory, 'makeBufferRecognizer' | 'providesProgressUpdates'>

interface Job {
  readonly segment: Segment
  /** From 0 to 1 */
  progress: number
  result?: BufferResult
}

const maxRetries = 1
const CLEAR_QUEUE_TIMEOUT = 5 * minuteInMilliseconds

/** Has the segments of a range recognised, several at a time, and joins their words. It runs once. */
export class SegmentTranscriberQueue {
  private readonly order: TranscriptionOrder
  private readonly recognizers: Recognizers
  private readonly jobs: readonly Job[]
  private readonly jobStartTime = Date.now()
  private lastProgressUpdate = -1
  /** The service tells how far it is, if not in the form of words. */
  private isMeasured = false

  constructor(order: TranscriptionOrder, segments: readonly Segment[], recognizers: Recognizers) {
    this.order = order
    this.recognizers = recognizers
    this.jobs = segments.map(segment => ({ segment, progress: 0 }))
  }

  /** The chunks cover the whole range, and their items count like its start. Fails when any segment does. */
  async processJobs(): Promise<ResultChunk[]> {
    this.updateTotalProgress()
    const idleJobs = [...this.jobs]
    const lanes = Array.from({ length: maxConcurrentChunks }, async () => {
      for (let job = idleJobs.shift(); job; job = idleJobs.shift()) await this.run(job)
    })
    try {
      await Promise.all(lanes)
    } finally {
      idleJobs.length = 0
      await waitForActiveJobs(lanes)
    }
    throwIfCanceled(this.order.cancelToken)
    const codes = this.jobs.map(job => job.result?.[1]).filter(code => code !== DEFAULT_RESULT_CODE)
    if (codes.length > 0) {
      throw new Error(`Some segment transcriber websockets did not close correctly. Error codes: [${codes}]`)
    }
    return this.finalizeTranscript()
  }

  private async run(job: Job): Promise<void> {
    const { cancelToken, getEncodedSound } = this.order
    const [start, end] = job.segment
    for (let retries = 0; !job.result; retries++) {
      const recognizer = await this.recognizers.makeBufferRecognizer(this.order.languageCode)
      const sound = streamOf(await getEncodedSound(start, end))
      this.updateJobProgress(job, [], 'intermediate')
      recognizer.resultCallbacks.push((words, isFinal) =>
        this.updateJobProgress(job, words, isFinal ? 'end-of-phrase' : 'intermediate'),
      )
      try {
        job.result = await recognizer.transcribe(
          sound,
          audioEncoding.opus,
          cancelToken,
          end - start,
          undefined,
          heard => this.measureJob(job, heard),
        )
      } catch (error) {
        if (error === UserCanceledError || retries === maxRetries) throw error
        console.warn(`Transcribing [${start}, ${end}] once more after a failure:`, error)
      }
    }
    this.updateJobProgress(job, job.result[0], 'end-of-transcript')
  }

  private updateJobProgress(job: Job, words: readonly RecognizedWord[], status: PartialStatus): void {
    const [start, end] = job.segment
    const heard = words.at(-1)?.end ?? 0
    job.progress = status === 'end-of-transcript' ? 1 : Math.min(heard / (end - start), 1)
    this.order.onPartialTranscript?.(words, job.segment, status)
    this.updateTotalProgress()
  }

  private measureJob(job: Job, heard: number): void {
    const [start, end] = job.segment
    this.isMeasured = true
    job.progress = Math.min(heard / (end - start), 1)
    this.updateTotalProgress()
  }

  private updateTotalProgress(): void {
    const { jobs } = this
    const percent = Math.floor((100 * jobs.reduce((sum, job) => sum + job.progress, 0)) / (jobs.length || 1))
    if (percent === this.lastProgressUpdate) return
    const valueWithoutUpdates = this.lastProgressUpdate === -1 ? null : 0
    this.lastProgressUpdate = percent
    const factors = getAudioDurationToProcessingDurationFactors(this.order.languageCode)
    const providerGivesUpdates = this.recognizers.providesProgressUpdates() || this.isMeasured
    const progress = {
      audioDurationMs: this.order.duration * 1000,
      nowMs: Date.now(),
      startTimeMs: this.jobStartTime,
      fractionalTranscriptionProgress: percent / 100,
      maxConcurrentTranscriptionChunks: Math.min(maxConcurrentChunks, jobs.length || 1),
      providerGivesUpdates,
    }
    this.order.onProgress?.({
      value: providerGivesUpdates
        ? getTotalProgressFromTranscriptProgress(percent, factors)
        : valueWithoutUpdates,
      estimatedFinish: getProjectedCompletionTime(progress, factors),
    })
  }

  private finalizeTranscript(): ResultChunk[] {
    const { startTime, duration } = this.order
    const items = this.joinWords()
    this.padTranscriptItems(items)
    if (Settings.errorSimulation.failTranscriptionWithScrunch) {
      console.warn('Simulating a scrunched transcript')
      debugMakeScrunchRangesInAudioInPlace(items)
    }
    const ranges = findScrunchedTranscriptRanges(items)
    const chunks = splitResultsOnScrunchRanges(items, ranges, startTime, startTime + duration)
    if (ranges.length > 0) reportScrunch(chunks)
    return chunks
  }

  private joinWords(): TranscriptItem[] {
    const segments = resolveOverlaps(
      this.jobs.map(({ segment: [start, end], result }) => ({ start, end, words: result?.[0] ?? [] })),
    )
    return segments.flatMap(({ start, words }) =>
      TranscriptItem.mapSpeechRecognizerProcessedItems(words, this.order.editRate, false).map(item =>
        item.addTime(start),
      ),
    )
  }

  /** Makes what is silent behind the last word a pause. */
  private padTranscriptItems(items: TranscriptItem[]): void {
    const { editRate, startTime, duration } = this.order
    const wordsEnd = items.at(-1)?.end ?? VerboloTime.fromUserTime(startTime, editRate)
    const end = VerboloTime.fromUserTime(startTime + duration, editRate)
    // Behind a segment that ends earlier stand words which this queue hasn't heard.
    const hasHeardEnd = this.jobs.at(-1)?.segment[1] === startTime + duration
    if (hasHeardEnd && wordsEnd.editTime < end.editTime)
      items.push(new TranscriptItem({ start: wordsEnd, end }))
  }
}

async function waitForActiveJobs(lanes: Promise<void>[]): Promise<void> {
  const { promise: tooLate, resolve } = Promise.withResolvers<void>()
  const timer = setTimeout(() => {
    console.warn('Leaving transcription jobs that do not end')
    resolve()
  }, CLEAR_QUEUE_TIMEOUT)
  await Promise.race([Promise.allSettled(lanes), tooLate])
  clearTimeout(timer)
}

function reportScrunch(chunks: readonly ResultChunk[]): void {
  const ranges = chunks
    .filter(chunk => chunk.hasTranscriptScrunch)
    .map(({ start, end, transcriptItems }) => `[${start}, ${end}] (${transcriptItems.length} words)`)
  const message = `Detected scrunched transcript results from vendors. Scrunch ranges: ${ranges.join(', ')}`
  console.warn(message)
  void reportErrorAsWarning(new Error(message))
}
