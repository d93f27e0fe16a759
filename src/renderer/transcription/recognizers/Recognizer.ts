import type { Seconds } from '../../../engine/times'
import type { CancelToken } from '../../foundation/tasks/cancellation'
import type { RecognizedWord } from '../../model/transcript/text/recognizedWords'

/** Gets all words so far: the final ones, then those that the service may still revise. */
export type ResultCallback = (words: RecognizedWord[], isFinal: boolean) => void
/** Gets how many seconds of the sound have their words. Not every service tells. */
export type HeardCallback = (seconds: Seconds) => void
export type ErrorCallback = (error: Error) => void
export type BufferResult = [words: RecognizedWord[], resultCode: number]

/** Recognises one finished stretch of sound; the next one needs a new recognizer. */
export interface BufferRecognizer {
  readonly resultCallbacks: ResultCallback[]
  /** A cancel fails it at once with `UserCanceledError`. */
  transcribe(
    readable: ReadableStream<Uint8Array>,
    mimeType: string,
    cancelToken: CancelToken,
    duration: Seconds,
    timeoutDurationMs?: number,
    onHeard?: HeardCallback,
  ): Promise<BufferResult>
}

/** Recognises one recording while it is made. */
export interface LiveRecognizer {
  readonly resultCallbacks: ResultCallback[]
  readonly errorCallbacks: ErrorCallback[]
  /** Ends when the service takes sound. The factory has called it. */
  initialize(): Promise<void>
  /** Is done with the samples when it returns. False, like a failure, means that the service didn't get them. */
  processSamples(sampleRate: number, samples: Float32Array, chunkNumber?: number): Promise<boolean>
  /** Ends when the last words have come, or after 20 seconds. Never fails. */
  stop(): Promise<void>
  getFinalizedItems(): RecognizedWord[]
}
