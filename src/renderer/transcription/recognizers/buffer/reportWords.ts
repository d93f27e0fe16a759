import { DEFAULT_RESULT_CODE, type VendorWord } from '../../../model/transcript/text/recognizedWords'
import { DeepgramResultAggregator } from '../DeepgramResultAggregator'
import type { BufferResult, ResultCallback } from '../Recognizer'

/** The end of every recognition of a buffer: its words are one final result. */
export function reportWords(
  alternatives: VendorWord[][],
  languageCode: string,
  callbacks: readonly ResultCallback[],
): BufferResult {
  const [words] = new DeepgramResultAggregator(languageCode).addIncoming(alternatives, true)
  for (const callback of callbacks) callback(words, true)
  return [words, DEFAULT_RESULT_CODE]
}
