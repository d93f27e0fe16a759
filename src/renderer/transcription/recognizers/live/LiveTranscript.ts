import type { LiveResults } from '../../../../protocols/listen'
import { DeepgramResultAggregator } from '../DeepgramResultAggregator'
import type { ErrorCallback, ResultCallback } from '../Recognizer'

/** For the last words. */
export const STOP_TIMEOUT_MS = 20_000

/** The words that a live recognizer has heard, and who is told of them and of its failures. */
export class LiveTranscript {
  readonly resultCallbacks: ResultCallback[] = []
  readonly errorCallbacks: ErrorCallback[] = []
  private readonly aggregator: DeepgramResultAggregator

  constructor(languageCode: string) {
    this.aggregator = new DeepgramResultAggregator(languageCode)
  }

  get finalizedItems() {
    return [...this.aggregator.finalizedItems]
  }

  onTranscript({ channel, is_final }: Partial<LiveResults>): void {
    // Some messages that aren't results have a `channel` too, a list of numbers.
    if (!channel?.alternatives) return
    const alternatives = channel.alternatives.map(alternative => alternative.words)
    const [words, isFinal] = this.aggregator.addIncoming(alternatives, is_final ?? false)
    for (const callback of this.resultCallbacks) callback([...words], isFinal)
  }

  onError(error: Error): void {
    console.error('Live recognizer error: ', error)
    for (const callback of [...this.errorCallbacks]) callback(error)
  }
}
