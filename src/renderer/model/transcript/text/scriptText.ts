import { EDITING_PLACEHOLDER_TEXT, isSeparatePunctuation, textIsAllPunctuation } from '../itemTexts'
import type { TranscriptItem } from '../TranscriptItem'

/**
 * Cuts typed text into the words and punctuation marks that become items. The line ends that follow a word stay on
 * it: they say where paragraphs start. Text without a word gives nothing, empty text gives one empty place.
 */
export function splitReplacementTextToWords(replacementText: string): string[] {
  if (replacementText === '') return [EDITING_PLACEHOLDER_TEXT]
  const prepared = replacementText
    // Between the cells of a table it is all that keeps their words apart.
    .replace(/(?<=\S)\t+(?=\S)/g, ' ')
    .replaceAll('\t', '')
    .replace(/\r(?!\n)|[\v\f\u2028\u2029\u0085]\n?/g, '\n')
    .replace(/(?<!\s)…(?!\s)/g, '… ')
  // Two line ends belong to the line before them, a third one to nothing.
  const lines = prepared.match(/[^\r\n]*(?:\r?\n){1,2}|[^\r\n]+/g) ?? []
  return lines
    .flatMap(line => line.split(/ +/))
    .filter(piece => /\S/.test(piece))
    .flatMap(splitOffTrailingPunctuation)
}

function splitOffTrailingPunctuation(token: string): string[] {
  if (token.startsWith('ScriptOnly_')) return [token]
  const word = token.trimEnd()
  const count = getTrailingPunctuationCount(word.trim())
  if (count === 0) return [token]
  // A non-breaking blank before a mark belongs to the text; one behind it would make a word of the mark.
  const marks = token.slice(word.length - count).replace(/[^\S\r\n]/g, '')
  return [token.slice(0, word.length - count), marks]
}

/** 0 also for punctuation alone, which is an item already. */
export function getTrailingPunctuationCount(text: string): number {
  if (textIsAllPunctuation(text)) return 0
  let count = 0
  while (isSeparatePunctuation(text[text.length - 1 - count])) count++
  return count
}

/** As a sentence begins. Georgian letters have capitals, too, but only for whole lines of them. */
export const capitalize = (text: string) =>
  text.replace(/^\p{Changes_When_Titlecased}/u, letter => letter.toUpperCase())

export function getAnalyticsMetrics(items: readonly TranscriptItem[]): {
  totalWords: number
  totalChars: number
} {
  return {
    totalWords: items.reduce((sum, { text }) => sum + splitReplacementTextToWords(text).length, 0),
    totalChars: items.reduce((sum, { text }) => sum + text.length, 0),
  }
}
