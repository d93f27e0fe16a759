export interface TranslationRequest {
  text: readonly string[]
  targetLanguages: readonly string[]
  /** Milliseconds for each text, from when it is sent. */
  timeout: number
}

/** For each language, one translation of each text. */
export type Translations = Map<string, string[]>

// A translation fails with one of these, with one of `strings.translation.errors`, or with a `ModelFault`.
export const translationRequestTimeout = 'TranslationRequestTimeout'
export const translationCancelled = 'TranslationCancelled'
export const translationProviderError = 'TranslationProviderError'
export const translationHandlerError = 'TranslationHandlerError'
