import { sentenceEndPunctuation } from '../../../foundation/constants'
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
    if (item.isGap || endsSentence(item)) endBefore(index + 1)
  })
  endBefore(items.length)
  return batches
}

const endsSentence = ({ isValid, isHesitation, displayText }: TranscriptItem) =>
  (isValid || isHesitation) && sentenceEndPunctuation.has(displayText[displayText.length - 1])

/** Hashes are made of `TranscriptItem.itemsToString` instead. Items that start a line do so in the text, too. */
export function transcriptItemsToString(
  items: readonly TranscriptItem[],
  lineStarts?: ReadonlySet<TranscriptItem>,
): string {
  return items.reduce((text, item) => {
    const isAttached = text === '' || punctuationMarksToAttach.has(item.displayText)
    const blank = isAttached ? '' : lineStarts?.has(item) ? '\n' : ' '
    return text + blank + item.displayText
  }, '')
}
