import { sentenceEndPunctuation } from '../../foundation/constants'
import { scriptItemStyling } from '../../resources/visualConstants'
import { capitalize } from './scriptText'
import type { TranscriptItem } from './TranscriptItem'
import { getWidthFraction } from './textMeasuring'
import { VerboloTime } from './VerboloTime'

/** The edit time that a letter's place in the drawn word stands for; not rounded. */
export function getCursorTime(item: TranscriptItem, letterIndex: number): number {
  const start = item.start.editTime
  if (letterIndex <= 0) return start
  const fraction = getWidthFraction(item.displayText, letterIndex, scriptItemStyling.fontString)
  return start + (item.end.editTime - start) * fraction
}

/** The pieces of a word cut inside; a sentence end before the cut becomes an item and the rest starts a sentence. */
export function splitWordAtLetter(word: TranscriptItem, letterIndex: number): TranscriptItem[] {
  const { displayText, start } = word
  const startAtLetter = (index: number) =>
    VerboloTime.fromEditTime(Math.round(getCursorTime(word, index)), start.editRate)
  const rest = displayText.slice(letterIndex)
  const mark = displayText[letterIndex - 1]
  if (!sentenceEndPunctuation.has(mark)) {
    return [
      word.modifiedCopyWithNewId({ text: displayText.slice(0, letterIndex) }),
      word.modifiedCopyWithNewId({ text: rest, start: startAtLetter(letterIndex) }),
    ]
  }
  const before = displayText.slice(0, letterIndex - 1)
  const pieces = [
    word.modifiedCopyWithNewId({ text: mark, start: startAtLetter(letterIndex - 1) }),
    word.modifiedCopyWithNewId({
      text: capitalize(rest),
      start: startAtLetter(letterIndex),
    }),
  ]
  return before === '' ? pieces : [word.modifiedCopyWithNewId({ text: before }), ...pieces]
}
