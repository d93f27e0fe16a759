import { sentenceEndPunctuation } from '../../../foundation/constants'
import type { Paragraph } from '../sections/ScriptSection'
import type { TranscriptItem } from '../TranscriptItem'

const punctuationMarksToAttach: ReadonlySet<string> = new Set(['.', '?', '!', ','])

/** The sentences that a voice speaks one by one, and each gap by itself. Stored hashes count on this very rule. */
export function splitTranscriptIntoBatches(items: readonly TranscriptItem[]): TranscriptItem[][] {
  const batches: TranscriptItem[][] = []
  let start = 0
  const endBefore = (index: number) => {
    if (index > start) batches.push(items.slice(start, index))
    start = index
  }
  items.forEach((item, index) => {
    if (item.isGap) endBefore(index)
    if (endsBatch(item)) endBefore(index + 1)
  })
  endBefore(items.length)
  return batches
}

/** What words behind a scene would go on with. Only its last paragraphs are looked at. */
export function getOpenSentence(paragraphs: readonly Paragraph[]): TranscriptItem[] {
  const last = paragraphs.findLastIndex(words => words.some(endsBatch))
  const words = paragraphs.slice(Math.max(0, last)).flat()
  return words.slice(words.findLastIndex(endsBatch) + 1)
}

const endsBatch = ({ isGap, isValid, isHesitation, displayText }: TranscriptItem) =>
  isGap || ((isValid || isHesitation) && sentenceEndPunctuation.has(displayText[displayText.length - 1]))

/** Hashes are made of `TranscriptItem.itemsToString` instead. Items that start a line do so in the text, too. */
export function transcriptItemsToString(
  items: readonly TranscriptItem[],
  lineStarts?: ReadonlySet<TranscriptItem>,
): string {
  return items.reduce((text, item) => {
    // In French, a blank that doesn't break may stand there already.
    const hasBlank = item.isPunctuation && /[\u00A0\u202F]/.test(text.charAt(text.length - 1))
    const isAttached = text === '' || hasBlank || punctuationMarksToAttach.has(item.displayText)
    const blank = isAttached ? '' : lineStarts?.has(item) ? '\n' : ' '
    return text + blank + item.displayText
  }, '')
}
