// Places in a word as it is drawn, in pixels from where its text begins.
import { scriptItemStyling } from '../../../resources/visualConstants'
import type { TranscriptItem } from '../TranscriptItem'
import { fromDrawnIndex, toDrawnIndex, withFrenchBlank } from '../text/frenchBlank'
import { findLetterHitTargetWithinWord, getTextWidth } from './textMeasuring'

const { fontString } = scriptItemStyling

/** While scripting, which alone has places between letters. */
export const getLetterOffset = (word: TranscriptItem, letterIndex: number) =>
  getTextWidth(word.toDisplayPresentation(true).slice(0, toDrawnIndex(word, letterIndex)), fontString)

export const findLetterAtOffset = (word: TranscriptItem, offset: number) =>
  fromDrawnIndex(word, findLetterHitTargetWithinWord(withFrenchBlank(word), fontString, offset))
