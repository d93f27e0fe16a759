import { clamp } from '../../../foundation/values/numeric'
import { isInsideCharacter } from '../lines/textMeasuring'
import { TranscriptItem } from '../TranscriptItem'
import { beforeSeam } from './ScriptSelection'

/** A place in the script: before the letter of that index in the display text of the item of that index. */
export interface ScriptPosition {
  wordIndex: number
  letterIndex: number
}

/** One letter to the left (-1) or right (1). Where two items touch, their common edge is one place, not two. */
export function stepCursor(
  items: readonly TranscriptItem[],
  position: ScriptPosition,
  delta: number,
): ScriptPosition {
  return beforeSeam(findNextPlace(items, position, delta), { items })
}

function findNextPlace(
  items: readonly TranscriptItem[],
  { wordIndex, letterIndex }: ScriptPosition,
  delta: number,
): ScriptPosition {
  if (wordIndex < 0) return { wordIndex: 0, letterIndex: 0 }
  const item = items[wordIndex]
  const previous = items[wordIndex - 1]
  const next = items[wordIndex + 1]
  const target = letterIndex + delta

  if (target > item.displayText.length) {
    if (!next) return { wordIndex, letterIndex }
    const touchesNext = TranscriptItem.getTrailingSpace(item, next) === 0
    return { wordIndex: wordIndex + 1, letterIndex: touchesNext ? stepLetter(next, 0, 1) : 0 }
  }
  if (target < 0) {
    if (!previous) return { wordIndex, letterIndex }
    const touchesPrevious = TranscriptItem.getTrailingSpace(previous, item) === 0
    const end = previous.displayText.length
    return { wordIndex: wordIndex - 1, letterIndex: touchesPrevious ? stepLetter(previous, end, -1) : end }
  }
  return { wordIndex, letterIndex: stepLetter(item, letterIndex, delta) }
}

/** Stops neither outside the item's text, which can be empty, nor inside a character. */
export function stepLetter({ displayText }: TranscriptItem, letterIndex: number, delta: number): number {
  let target = clamp(letterIndex + delta, 0, displayText.length)
  while (isInsideCharacter(displayText, target)) target += delta
  return target
}
