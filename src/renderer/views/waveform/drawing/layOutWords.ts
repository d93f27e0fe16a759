import { findFirstIndex } from '../../../model/transcript/findFirstIndex'
import type { TranscriptItem } from '../../../model/transcript/TranscriptItem'
import { overhang, type WaveformCalculator } from '../geometry/WaveformCalculator'

/** Boxes narrower than this join narrow neighbours. */
export const wordBoxPreferredMinWidth = 5

/** In pixels from the origin. */
export interface WordPlace {
  word: TranscriptItem
  start: number
  end: number
}

/** The boxes of the words in sight. They count from an absolute x nearby, so that scrolling changes few of them. */
export function layOutWords(
  items: readonly TranscriptItem[],
  calculator: WaveformCalculator,
  origin: number,
): WordPlace[] {
  const { width } = calculator
  const offsetX = calculator.getOffsetX()
  const [visibleStart, visibleEnd] = calculator.getVisibleRegion()
  const first = findFirstIndex(items, ({ end }) => end.editTime >= visibleStart)
  const behind = findFirstIndex(items, ({ start }) => start.editTime > visibleEnd, first)
  const isNarrow = ({ start, end }: WordPlace) => end - start < wordBoxPreferredMinWidth

  const places: WordPlace[] = []
  for (const word of items.slice(first, behind)) {
    const start = Math.max(calculator.editTimeToSegmentTime(word.start.editTime), offsetX - overhang)
    const end = Math.min(calculator.editTimeToSegmentTime(word.end.editTime), offsetX + width + overhang)
    const place = { word, start: start - origin, end: end - origin }
    const previous = places.at(-1)
    if (previous && isNarrow(previous) && isNarrow(place)) previous.end = place.end
    else places.push(place)
  }
  return places
}
