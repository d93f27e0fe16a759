import { findKept } from '../../foundation/values/findKept'

interface DiffChange {
  count: 1
  value: string
  /** Only in the second text. */
  added: boolean
  /** Only in the first. */
  removed: boolean
}

export interface TranscriptDiff {
  diffedWords: DiffChange[]
  // White space is counted nowhere.
  addedWords: number
  removedWords: number
  totalWords: number
}

const extendedWordChars = /[\w\u00C0-\u02C6\u02C8-\u02D7\u02DE-\u02FF\u1E00-\u1EFF]/.source
const token = new RegExp(`\\r?\\n|${extendedWordChars}+|[^\\S\\r\\n]+|[^]`, 'gu')

/** Line breaks, words, runs of other white space, and single other characters. */
export const tokenize = (text: string): string[] => text.match(token) ?? []

/** Token by token, whatever their case. */
export function diffTranscripts(firstText: string, secondText: string): TranscriptDiff {
  const [first, second] = [tokenize(firstText), tokenize(secondText)]
  const toLowerCase = (tokens: string[]) => tokens.map(text => text.toLowerCase())
  const diff: TranscriptDiff = { diffedWords: [], addedWords: 0, removedWords: 0, totalWords: 0 }
  function note(value: string, added: boolean, removed: boolean) {
    diff.diffedWords.push({ count: 1, value, added, removed })
    if (value.trim() === '') return
    diff.totalWords++
    if (added) diff.addedWords++
    if (removed) diff.removedWords++
  }

  let [inFirst, inSecond] = [0, 0]
  function noteChangesUpTo(firstEnd: number, secondEnd: number) {
    while (inFirst < firstEnd) note(first[inFirst++], false, true)
    while (inSecond < secondEnd) note(second[inSecond++], true, false)
  }
  for (const { oldIndex, newIndex } of findKept(toLowerCase(first), toLowerCase(second))) {
    noteChangesUpTo(oldIndex, newIndex)
    note(first[inFirst++], false, false)
    inSecond++
  }
  noteChangesUpTo(first.length, second.length)
  return diff
}

/** Whether something is removed before the first token that both texts have. */
export const diffStartsWithRemove = ({ diffedWords }: TranscriptDiff): boolean =>
  diffedWords.find(({ added }) => !added)?.removed ?? false
