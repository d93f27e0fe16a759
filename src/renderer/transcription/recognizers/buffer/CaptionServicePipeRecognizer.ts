import { uploadAndSubmitCaptionJob } from '../../../foundation/cloud/captions/submitJobs'
import { waitForCaptionServiceResultsWithTimeout } from '../../../foundation/cloud/captions/waitForResults'
import type { CancelToken } from '../../../foundation/tasks/cancellation'
import type { BufferRecognizer, BufferResult, ResultCallback } from '../Recognizer'
import { readStream } from './readStream'
import { reportWords } from './reportWords'

/** Uploads the sound and waits for a job of the caption service. */
export class CaptionServicePipeRecognizer implements BufferRecognizer {
  readonly resultCallbacks: ResultCallback[] = []
  private readonly languageCode: string

  constructor(languageCode: string) {
    this.languageCode = languageCode
  }

  async transcribe(
    readable: ReadableStream<Uint8Array>,
    _mimeType: string,
    token: CancelToken,
    duration: number,
    timeoutMs?: number,
  ): Promise<BufferResult> {
    const jobId = await uploadAndSubmitCaptionJob(await readStream(readable, token), this.languageCode, token)
    const result = await waitForCaptionServiceResultsWithTimeout(
      'transcription',
      jobId,
      token,
      duration,
      timeoutMs,
    )
    const words = result.words.map(({ text, punctuated_text, start, end }) => ({
      word: text,
      punctuated_word: punctuated_text,
      start,
      end,
    }))
    return reportWords([words], this.languageCode, this.resultCallbacks)
  }
}
