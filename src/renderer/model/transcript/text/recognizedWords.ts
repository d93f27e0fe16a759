import type { Seconds } from '../../../../engine/times'
import { minimumWordDurationInSeconds, webSocketCloseCodes } from '../../../foundation/constants'

/** With it a recognizer says that it finished; any other code leaves its part unfinished. */
export const DEFAULT_RESULT_CODE = webSocketCloseCodes.normal

/** A word as the speech recognition answers it. */
export interface VendorWord {
  /** Without case and punctuation. */
  word: string
  punctuated_word: string
  start: Seconds
  end: Seconds
}

export interface RecognizedWord {
  text: string
  start: Seconds
  end: Seconds
  lang: string
}

/** Two equal neighbours are a real repetition only while neither is more than so many times as long as the other. */
const mergeRepeatsDurationRatioThreshold = 3
const trailingPunctuation = /[.,?!:;]*$/

/** Joins words that the recognition tore into two equal ones of very different length. */
export function mergeWords<Word extends VendorWord>(words: readonly Word[]): Word[] {
  const merged: Word[] = []
  for (const word of words) {
    const previous = merged.at(-1)
    if (previous?.word === word.word && !isRealRepetition(previous, word)) {
      merged[merged.length - 1] = { ...previous, end: word.end }
    } else {
      merged.push(word)
    }
  }
  return merged
}

function isRealRepetition(a: VendorWord, b: VendorWord): boolean {
  const durations = [a.end - a.start, b.end - b.start]
  return Math.max(...durations) / Math.min(...durations) <= mergeRepeatsDurationRatioThreshold
}

/** Makes every mark at a word's end an item of its own, and times that never overlap or run backwards. */
export function splitOffPunctuation(words: readonly VendorWord[], lang: string): RecognizedWord[] {
  const items: RecognizedWord[] = []
  for (const { punctuated_word: displayForm, start, end } of words) {
    const marks = trailingPunctuation.exec(displayForm)?.[0] ?? ''
    const text = displayForm.slice(0, displayForm.length - marks.length)
    add(text, start, end)
    for (const mark of marks) add(mark, 0, 0)
  }
  return items

  function add(text: string, start: Seconds, end: Seconds) {
    const correctedStart = Math.max(start, items.at(-1)?.end ?? 0)
    const correctedEnd = Math.max(end, correctedStart + minimumWordDurationInSeconds)
    // The words behind it would get none either, and a long pause would stand for them all.
    if (Number.isNaN(correctedEnd)) throw new Error(`The recognised word "${text}" has no time`)
    items.push({ text, start: correctedStart, end: correctedEnd, lang })
  }
}
