import type { EditTime } from '../../../engine/times'
import { calculateProjection } from '../values/numeric'

/** Half a letter before the first and after the last one, when positions in a word become times. */
export const wordStartEndDisplayOffset = 0.5

interface LetterMatch {
  item: { displayText: string }
  /** The first and the last letter that match. */
  matchStart: number
  matchEnd: number
}

/**
 * The span of the matched letters within the word's span from `start` to `end`. Marks have no sound of their own: a
 * word that was found but for them goes whole.
 */
export function getDisplayBoundsForTranscriptMatch(
  { item: { displayText }, matchStart, matchEnd }: LetterMatch,
  start: EditTime,
  end: EditTime,
) {
  const { length } = displayText
  const [before, found, behind] = [
    displayText.slice(0, matchStart),
    displayText.slice(matchStart, matchEnd + 1),
    displayText.slice(matchEnd + 1),
  ]
  if (isSpoken(found) && !isSpoken(before) && !isSpoken(behind)) return { start, end }
  const toTime = (letter: number) =>
    calculateProjection(letter, -wordStartEndDisplayOffset, length + wordStartEndDisplayOffset, start, end)
  return {
    start: matchStart === 0 ? start : toTime(matchStart),
    end: matchEnd === length - 1 ? end : toTime(matchEnd + 1),
  }
}

const isSpoken = (text: string) => /[\p{L}\p{N}]/u.test(text)
