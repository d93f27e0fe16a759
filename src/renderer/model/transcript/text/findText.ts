import { escapeRegExp } from '../../../foundation/values/escapeRegExp'
import { findFirstIndex } from '../findFirstIndex'
import { isSeparatePunctuation } from '../itemTexts'
import type { TranscriptItem, TranscriptMatch } from '../TranscriptItem'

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
  const text = withPlainSigns(transcriptText)
  const foundIds = new Set<string>()
  const groups: TranscriptMatch[][] = []
  for (const match of text.matchAll(toPattern(searchText))) {
    const [found] = match
    // A blank at the end is left out, even a non-breaking one inside a word.
    const end = match.index + found.length - (found.endsWith(' ') ? 1 : 0)
    const group = collectMatches(items, wordBreaks, match.index, end)
    if (foundIds.has(group[0].item.id)) continue
    // A word in two groups would be written twice when all of them are replaced.
    for (const { item } of group) foundIds.add(item.id)
    groups.push(group)
  }
  return groups
}

/**
 * Finds letters of either case without a lower-cased copy, whose length can differ. An accent can be a part of its
 * letter or a sign behind it: both are found, but never the letter without its accent.
 */
function toPattern(searchText: string): RegExp {
  const text = withPlainSigns(searchText)
  const spellings = new Set([text, text.normalize('NFC'), text.normalize('NFD')])
  return new RegExp(`(?:${Array.from(spellings, toSource).join('|')})(?![\\u0300-\\u036f])`, 'gi')
}

/**
 * Marks at a word's end are items of their own, with a blank before them in the flattened text; those inside a word
 * ("U.S.") are not. A blank that is searched for before a mark may be missing: the French see one that is in no word.
 */
function toSource(text: string): string {
  return Array.from(text, letter =>
    isSeparatePunctuation(letter) ? ` ?${escapeRegExp(letter)}` : escapeRegExp(letter),
  )
    .join('')
    .replace(/ (?= \?)/g, ' ?')
}

/** Straight quotes and ordinary blanks. Keeps the length, so that positions stay right. */
function withPlainSigns(text: string): string {
  return text
    .replace(/[‘’]/g, "'")
    .replace(/[“”]/g, '"')
    .replace(/[\u00a0\u202f]/g, ' ')
}

/** The words between two positions of the flattened text; the blank before a word counts as its own. */
function collectMatches(
  items: readonly TranscriptItem[],
  wordBreaks: readonly WordBreak[],
  from: number,
  to: number,
): TranscriptMatch[] {
  const matches: TranscriptMatch[] = []
  const first = findFirstIndex(wordBreaks, ({ end }) => end > from)
  for (let i = first; i < items.length && wordBreaks[i].start < to; i++) {
    const { start, end } = wordBreaks[i]
    const matchStart = Math.max(from - start, 0)
    matches.push({ item: items[i], matchStart, matchEnd: Math.min(to, end) - start - 1 })
  }
  return matches
}
