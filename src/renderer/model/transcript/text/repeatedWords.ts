import type { TranscriptItem } from '../TranscriptItem'

type Items = readonly TranscriptItem[]

export const MAX_WORDS_IN_REPEAT = 3

/** Commas, pauses and fillers between two takes don't keep the first from being a repeat. */
export const canRepeat = (item: TranscriptItem) =>
  item.isValid && item.displayText !== ',' && !item.scriptOnly

/**
 * Whether a word still comes again right behind, alone or in a phrase. Marks can be older than the last edits: without
 * its second take, a marked word is the one to keep.
 */
export function isSaidAgain(items: Items, index: number): boolean {
  const before = findNeighbours(items, index, -1, MAX_WORDS_IN_REPEAT - 1).reverse()
  const behind = findNeighbours(items, index, 1, 2 * MAX_WORDS_IN_REPEAT - 1)
  const texts = [...before, items[index], ...behind].map(({ displayText }) => displayText.toLowerCase())
  for (let length = 1; length <= MAX_WORDS_IN_REPEAT; length++) {
    for (let start = Math.max(0, before.length - length + 1); start <= before.length; start++) {
      const [phrase, next] = [start, start + length].map(from => texts.slice(from, from + length))
      if (next.length === length && phrase.every((text, i) => text === next[i])) return true
    }
  }
  return false
}

function findNeighbours(items: Items, index: number, step: 1 | -1, count: number): TranscriptItem[] {
  const found: TranscriptItem[] = []
  for (let i = index + step; items[i] && found.length < count; i += step) {
    if (canRepeat(items[i])) found.push(items[i])
  }
  return found
}
