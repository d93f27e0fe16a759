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

/** The span of the matched letters within the word's span from `start` to `end`. */
export function getDisplayBoundsForTranscriptMatch(
  { item, matchStart, matchEnd }: LetterMatch,
  start: EditTime,
  end: EditTime,
) {
  const length = item.displayText.length
  const toTime = (letter: number) =>
    calculateProjection(letter, -wordStartEndDisplayOffset, length + wordStartEndDisplayOffset, start, end)
  return {
    start: matchStart === 0 ? start : toTime(matchStart),
    end: matchEnd === length - 1 ? end : toTime(matchEnd + 1),
  }
}
