import { HESITATION_TAG } from '../transcript/itemTexts'
import { getOrderedPositions, isStartOfPunct, type ScriptSelection } from '../transcript/ScriptSelection'
import type { ScriptPosition } from '../transcript/scriptCursor'
import type { Transcript } from '../transcript/Transcript'
import type { TranscriptItem } from '../transcript/TranscriptItem'

/** A pause or a sound without letters. */
export const isMarker = (item: TranscriptItem) => item.isGap || item.text === HESITATION_TAG

/** Shows a sign for its sound, which must never become letters of a word. */
export const isSign = (item: TranscriptItem | undefined) => !!item && (isMarker(item) || !item.isTranscribed)

/** The place in an item that has that many letters behind it. */
export function placeCursor({ items }: Transcript, wordIndex: number, lettersBehind: number): ScriptPosition {
  const index = Math.max(0, Math.min(wordIndex, items.length - 1))
  const letterIndex = Math.max(0, (items[index]?.displayText.length ?? 0) - lettersBehind)
  return beforeSeam(items, { wordIndex: index, letterIndex })
}

/** Between a word and its punctuation the cursor belongs to the word. */
function beforeSeam(items: readonly TranscriptItem[], position: ScriptPosition): ScriptPosition {
  const isSeam = position.letterIndex === 0 && items[position.wordIndex]?.isPunctuation
  const previous = items[position.wordIndex - 1]
  return isSeam && previous
    ? { wordIndex: position.wordIndex - 1, letterIndex: previous.displayText.length }
    : position
}

/** The selected stretch, from the earlier to the later place; null when nothing is selected. */
export function getEditedRange(
  transcript: Transcript,
  selection: ScriptSelection | null | undefined,
): [start: ScriptPosition, end: ScriptPosition] | null {
  const { items } = transcript
  const positions = selection?.direction && getOrderedPositions(selection)
  if (!positions) return null
  let [start, end] = positions
  if (isStartOfPunct(start, transcript) && !isSign(items[start.wordIndex - 1])) {
    start = beforeSeam(items, start)
  }
  // A sign that isn't selected whole stays out of the text that is put together, unless nothing else is selected.
  if (end.wordIndex > start.wordIndex && isBeforeEndOfSign(items, end)) end = endOf(items, end.wordIndex - 1)
  if (end.wordIndex > start.wordIndex && start.letterIndex > 0 && isSign(items[start.wordIndex])) {
    start = startOf(start.wordIndex + 1)
  }
  const isPartOfSign = end.wordIndex === start.wordIndex && isSign(items[start.wordIndex])
  if (!isPartOfSign || start.letterIndex === end.letterIndex) return [start, end]
  return [startOf(start.wordIndex), endOf(items, start.wordIndex)]
}

const isBeforeEndOfSign = (items: readonly TranscriptItem[], { wordIndex, letterIndex }: ScriptPosition) =>
  isSign(items[wordIndex]) && letterIndex < items[wordIndex].displayText.length

const startOf = (wordIndex: number): ScriptPosition => ({ wordIndex, letterIndex: 0 })
const endOf = (items: readonly TranscriptItem[], wordIndex: number): ScriptPosition => ({
  wordIndex,
  letterIndex: items[wordIndex].displayText.length,
})
