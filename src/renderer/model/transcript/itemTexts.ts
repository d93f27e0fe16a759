/** Texts with which an item says that it is no ordinary word; they are stored, so they can't change. */
export const HESITATION_TAG = '%HESITATION'
export const SILENCE_TAG = '%SILENCE'
export const GAP_TAG = '%GAP'
export const NOT_TRANSCRIBED_TEXT = '%NOT_TRANSCRIBED'
export const EDITING_PLACEHOLDER_TEXT = '%EDIT_PLACEHOLDER'

/** Each of these stands as an item of its own. */
export const punctuationToTreatAsSeparateTranscriptItem: readonly string[] = [
  '.',
  ',',
  '?',
  '!',
  ':',
  ';',
  '…',
]
/** And these also where they stand inside a typed word. */
export const punctuationToTreatAsSeparateTranscriptItemInMiddleOfWords: readonly string[] = ['…']

export const defaultLanguage = 'en-US'

const separatePunctuation = new Set(punctuationToTreatAsSeparateTranscriptItem)

export function isSeparatePunctuation(character: string): boolean {
  return separatePunctuation.has(character)
}

/** Also true for the empty text. */
export function textIsAllPunctuation(text: string): boolean {
  for (const character of text) {
    if (!separatePunctuation.has(character)) return false
  }
  return true
}

/** Without marks, which make no sound, and the capital letters behind them. */
export const getHeardText = (text: string) =>
  [...text.toLowerCase()].filter(letter => !isSeparatePunctuation(letter)).join('')
