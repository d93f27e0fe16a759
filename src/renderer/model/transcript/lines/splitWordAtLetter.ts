import type { EditTime } from '../../../../engine/times'
import { sentenceEndPunctuation } from '../../../foundation/constants'
import { scriptItemStyling } from '../../../resources/visualConstants'
import type { TranscriptItem } from '../TranscriptItem'
import { capitalize } from '../text/scriptText'
import { VerboloTime } from '../VerboloTime'
import { getWidthFraction } from './textMeasuring'

/** The edit time that a letter's place in the drawn word stands for; not rounded. */
export function getCursorTime(item: TranscriptItem, letterIndex: number): EditTime {
  const start = item.start.editTime
  if (letterIndex <= 0) return start
  const fraction = getWidthFraction(item.displayText, letterIndex, scriptItemStyling.fontString)
  return start + (item.end.editTime - start) * fraction
}

/** The pieces of a word cut inside; a sentence end before the cut becomes an item and the rest starts a sentence. */
export function splitWordAtLetter(word: TranscriptItem, letterIndex: number): TranscriptItem[] {
  const makePiece = (text: string, firstLetter: number) => {
    const start = Math.round(getCursorTime(word, firstLetter))
    return word.modifiedCopyWithNewId({ text, start: VerboloTime.fromEditTime(start, word.start.editRate) })
  }
  const before = word.displayText.slice(0, letterIndex)
  const rest = word.displayText.slice(letterIndex)
  const mark = before.slice(-1)
  if (!sentenceEndPunctuation.has(mark)) return [makePiece(before, 0), makePiece(rest, letterIndex)]
  const pieces = [makePiece(mark, letterIndex - 1), makePiece(capitalize(rest), letterIndex)]
  return before === mark ? pieces : [makePiece(before.slice(0, -1), 0), ...pieces]
}
