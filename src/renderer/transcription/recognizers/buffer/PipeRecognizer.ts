import type { Seconds } from '../../../../engine/times'
import { readStreamChunks } from '../../../foundation/tasks/byteStreams'
import type { CancelToken } from '../../../foundation/tasks/cancellation'
import { DEFAULT_RESULT_CODE, type VendorWord } from '../../../model/transcript/text/recognizedWords'
import { DeepgramResultAggregator } from '../DeepgramResultAggregator'
import type { BufferRecognizer, BufferResult, HeardCallback, ResultCallback } from '../Recognizer'

/** Gives the words of each alternative that the service has heard. */
type AskService = (
  sound: Blob,
  token: CancelToken,
  duration: Seconds,
  timeoutMs: number | undefined,
  onHeard: HeardCallback | undefined,
) => Promise<VendorWord[][]>

/** Hands a service all of the sound at once, so its words are one final result. */
export class PipeRecognizer implements BufferRecognizer {
  readonly resultCallbacks: ResultCallback[] = []
  private readonly aggregator: DeepgramResultAggregator
  private readonly askService: AskService

  constructor(languageCode: string, askService: AskService) {
    this.aggregator = new DeepgramResultAggregator(languageCode)
    this.askService = askService
  }

  async transcribe(
    readable: ReadableStream<Uint8Array>,
    _mimeType: string,
    token: CancelToken,
    duration: Seconds,
    timeoutMs?: number,
    onHeard?: HeardCallback,
  ): Promise<BufferResult> {
    const alternatives = await this.askService(
      await readStreamChunks(readable, token),
      token,
      duration,
      timeoutMs,
      onHeard,
    )
    const [words] = this.aggregator.addIncoming(alternatives, true)
    for (const callback of this.resultCallbacks) callback(words, true)
    return [words, DEFAULT_RESULT_CODE]
  }
}
