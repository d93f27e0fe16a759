import {
  mergeWords,
  type RecognizedWord,
  splitOffPunctuation,
  type VendorWord,
} from '../../model/transcript/text/recognizedWords'

/** Gathers the results of a service, each of which has only the words since the last final one. */
export class DeepgramResultAggregator {
  /** Replaced, never changed: callers may keep what they were given. */
  finalizedItems: RecognizedWord[] = []
  private readonly languageCode: string

  constructor(languageCode: string) {
    this.languageCode = languageCode
  }

  addIncoming(
    alternatives: readonly (readonly VendorWord[])[],
    isFinal: boolean,
  ): [wordsToShow: RecognizedWord[], isFinalized: boolean] {
    const incoming = alternatives.flatMap(words => splitOffPunctuation(mergeWords(words), this.languageCode))
    const all = this.finalizedItems.concat(incoming)
    if (isFinal) this.finalizedItems = all
    return [all, isFinal && alternatives.length > 0]
  }
}
