/*
 * Turns transcript items into timed words, and words into plain text and character positions, so
 * that a place found in the text leads back to a word and its time.
 */
import type { EditTime } from '../../../engine/times'
import type { TranscriptItem } from '../../model/transcript/TranscriptItem'

export interface TimedWord {
  readonly word: string
  readonly startTime: EditTime
  readonly endTime: EditTime
}

export type Words = readonly Pick<TimedWord, 'word'>[]

export const createTimedTranscript = (items: readonly TranscriptItem[]): TimedWord[] =>
  items.map(({ displayText, start, end }) => ({
    word: displayText,
    startTime: start.editTime,
    endTime: end.editTime,
  }))

/**
 * One mark only: "..." as a single word doesn't count, and gets a blank before it in the plain
 * text.
 */
export const isPunctuation = (text: string) => /^\p{P}$/u.test(text)
export const removePunctuation = (text: string) => text.replace(/\p{P}/gu, '')

export const wordTimingToPlaintext = (words: Words): string =>
  words
    .map(({ word }) => (isPunctuation(word.trim()) ? word : ` ${word}`))
    .join('')
    .trim()

/** Where words without punctuation stand in their plain text. The end is the blank behind the word. */
export function wordTimingToWordCharacterIndex(words: Words) {
  let count = 0
  return words.map(({ word }) => {
    const startCharacterIndex = count
    // For "you" and "know" this gives 0 to 3 and 4 to 8.
    count += /[.,?!:;]/.test(word) ? word.length : word.length + 1
    return { word, startCharacterIndex, endCharacterIndex: count - 1 }
  })
}
