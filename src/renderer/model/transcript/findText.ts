import { findFirstIndex } from './findFirstIndex'
import { isSeparatePunctuation } from './itemTexts'
import type { TranscriptItem, TranscriptMatch } from './TranscriptItem'

/** Where an item's display text lies in the flattened text; `end` is the blank behind it. */
interface WordBreak {
  start: number
  end: number
}

/** A blank, then every item's display text with a blank behind it. */
export function flattenWords(items: readonly TranscriptItem[]) {
  const wordBreaks: WordBreak[] = []
  let transcriptText = ' '
  for (const { displayText } of items) {
    const start = transcriptText.length
    transcriptText += `${displayText} `
    wordBreaks.push({ start, end: start + displayText.length })
  }
  return { wordBreaks, transcriptText }
}

/** The items that each occurrence of the text covers, with the matched letters, in the order of time. */
export function findMatchingItemGroups(
  items: readonly TranscriptItem[],
  searchText: string,
): TranscriptMatch[][] {
  if (searchText.trim() === '') return []
  const { wordBreaks, transcriptText } = flattenWords(items)
  const text = withStraightQuotes(transcriptText)
  const foundIds = new Set<string>()
  const groups: TranscriptMatch[][] = []
  for (const candidate of searchCandidates(searchText)) {
    for (const group of findOccurrences(items, wordBreaks, text, withStraightQuotes(candidate))) {
      const { id } = group[0].item
      if (foundIds.has(id)) continue
      foundIds.add(id)
      groups.push(group)
    }
  }
  return groups.sort((a, b) => a[0].item.start.editTime - b[0].item.start.editTime)
}

/** Punctuation marks are items of their own, so a blank stands before them in the flattened text. */
function searchCandidates(searchText: string): string[] {
  const spaced = Array.from(searchText, letter =>
    isSeparatePunctuation(letter) ? ` ${letter}` : letter,
  ).join('')
  return spaced === searchText ? [searchText] : [spaced, searchText]
}

/** Keeps the length, so that positions stay right. */
function withStraightQuotes(text: string): string {
  return text.replace(/[‘’]/g, "'").replace(/[“”]/g, '"')
}

function* findOccurrences(
  items: readonly TranscriptItem[],
  wordBreaks: readonly WordBreak[],
  text: string,
  candidate: string,
): Generator<TranscriptMatch[]> {
  // A pattern finds letters of either case without a lower-cased copy, whose length can differ.
  const pattern = new RegExp(candidate.replace(/[.*+?^${}()|[\]\\]/g, '\\$&'), 'gi')
  const reach = candidate.startsWith(' ') ? 1 : 0
  let previousIndex = -1
  for (const { index: position } of text.matchAll(pattern)) {
    const index = findWordIndex(wordBreaks, position, reach)
    if (index === -1 || index === previousIndex) continue
    previousIndex = index
    yield collectMatches(items, wordBreaks, index, position, candidate)
  }
}

/** The word at the position; with a reach of 1 the blank before a word is its own. */
function findWordIndex(wordBreaks: readonly WordBreak[], position: number, reach: number): number {
  const index = findFirstIndex(wordBreaks, ({ start }) => start - reach > position) - 1
  return index >= 0 && position < wordBreaks[index].end ? index : -1
}

function collectMatches(
  items: readonly TranscriptItem[],
  wordBreaks: readonly WordBreak[],
  firstIndex: number,
  position: number,
  candidate: string,
): TranscriptMatch[] {
  const matches: TranscriptMatch[] = []
  let lead = candidate.startsWith(' ') ? 1 : 0
  let used = candidate.endsWith(' ') ? 1 : 0
  for (let i = firstIndex; i < items.length && used < candidate.length; i++) {
    const { start, end } = wordBreaks[i]
    const from = Math.max(position, start)
    const matchStart = from - start
    const matchEnd = Math.min(candidate.length - used - 1 + matchStart - lead, end - start - 1)
    matches.push({ item: items[i], matchStart, matchEnd })
    used += end - from + 1 + lead
    lead = 0
  }
  return matches
}
