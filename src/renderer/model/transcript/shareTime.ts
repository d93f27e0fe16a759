import type { EditTime } from '../../../engine/times'
import { textIsAllPunctuation } from './itemTexts'
import type { TranscriptItem } from './TranscriptItem'

type Items = readonly TranscriptItem[]
type Texts = readonly string[]

/**
 * Where each text starts that is put in the place of these items. Words share the time by their lengths. A mark stands on
 * a pause, or else has a single edit unit: more of a word's sound would be muted and deleted with it.
 */
export function shareTime(items: Items, texts: Texts): EditTime[] {
  const itemRuns = splitIntoRuns(items, item => item.isPause)
  const textRuns = splitIntoRuns(texts, textIsAllPunctuation)
  // As in "one. Two" and "one, two": the new marks take over the pauses, and the words keep theirs.
  const areAlike =
    items[0].isPause === textIsAllPunctuation(texts[0]) &&
    itemRuns.length === textRuns.length &&
    itemRuns.every((run, i) => lengthOf(run) >= textRuns[i].join('').length)
  return areAlike
    ? itemRuns.flatMap((run, i) => shareByLength(run, textRuns[i]))
    : shareByLength(items, texts)
}

/** Neighbours of the same kind together. */
function splitIntoRuns<T>(list: readonly T[], isMark: (entry: T) => boolean): T[][] {
  const runs: T[][] = []
  list.forEach((entry, i) => {
    if (i > 0 && isMark(entry) === isMark(list[i - 1])) runs[runs.length - 1].push(entry)
    else runs.push([entry])
  })
  return runs
}

function shareByLength(items: Items, texts: Texts): EditTime[] {
  const words = texts.filter(text => !textIsAllPunctuation(text))
  const hasShare = (text: string) =>
    words.length === 0 || items.every(item => item.isPause) || !textIsAllPunctuation(text)
  const sharing = texts.filter(hasShare)
  const length = lengthOf(items) - (texts.length - sharing.length)
  const letterCount = sharing.join('').length
  let letters = 0
  let units = items[0].start.editTime
  return texts.map(text => {
    const start = units + Math.round((length * letters) / letterCount)
    if (hasShare(text)) letters += text.length
    else units++
    return start
  })
}

const lengthOf = (items: Items) => items[items.length - 1].end.editTime - items[0].start.editTime
