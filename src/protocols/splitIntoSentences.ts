import { sentenceGoesOn } from './sentenceGoesOn'

/** A mark with a blank behind it, after which no small letter follows. Chinese and Japanese have no blanks. */
const possibleEnd =
  /(?<![.!?…])[.!?…]+["'”’“»)\]]*(?:\s+[»”])?\s+(?=[^\p{L}\p{N}]{0,20}[\p{Lu}\p{Lo}\p{N}])|[。！？]+[”’」』）]*\s*|[؟।]\s+|\n\s*/gu

/** With the white space behind them. */
export function splitIntoSentences(text: string): string[] {
  const sentences: string[] = []
  let start = 0
  for (const { 0: mark, index } of text.matchAll(possibleEnd)) {
    const end = index + mark.length
    const isFullStop = /^\.(?!\.)/.test(mark)
    if (isFullStop && sentenceGoesOn(text.slice(start, index + 1), text.slice(end, end + 40))) continue
    sentences.push(text.slice(start, end))
    start = end
  }
  return [...sentences, text.slice(start)]
}
