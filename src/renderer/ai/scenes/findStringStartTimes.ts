import type { EditTime } from '../../../engine/times'
import { findFirstIndex } from '../../model/transcript/findFirstIndex'
import { fuzzyFind } from './fuzzyFind'
import {
  removePunctuation,
  type TimedWord,
  wordTimingToPlaintext,
  wordTimingToWordCharacterIndex,
} from './timedWords'

export const notFound = -1

/** Some models quote whole sections. Comparing all of one would hold up the page for seconds. */
const MOST_COMPARED_WORDS = 40

/** A dash or a pause must leave no second blank behind, or a quote across it would not be found as it is. */
const clean = (text: string) => removePunctuation(text).replace(/\s+/g, ' ').trim().toLowerCase()

/** When each of the quotes begins. They are expected in order, and models misquote. */
export function findStringStartTimes(
  timedWords: readonly TimedWord[],
  searchTexts: readonly string[],
  similarityThreshold = 0.8,
): EditTime[] {
  const words = timedWords
    .map(({ word, startTime }) => ({ word: clean(word), startTime }))
    .filter(({ word }) => word !== '')
  // The blanks keep "Now" from being found in "you know".
  const plainText = ` ${wordTimingToPlaintext(words)} `
  const places = wordTimingToWordCharacterIndex(words)
  let lastCharacter = 0
  let lastWord = 0

  function findSimilar(text: string, from: number): number | undefined {
    const beginning = text.split(' ', MOST_COMPARED_WORDS).join(' ')
    const { similarity, index } = fuzzyFind(beginning, words, from)
    return similarity > similarityThreshold ? index : undefined
  }

  return searchTexts.map(clean).map(text => {
    if (text === '') return notFound
    const wholePosition = plainText.indexOf(` ${text} `, lastCharacter)
    // Some models break off within a word.
    const position = wholePosition >= 0 ? wholePosition : plainText.indexOf(` ${text}`, lastCharacter)
    const index =
      position >= 0
        ? findFirstIndex(places, place => place.endCharacterIndex > position)
        : (findSimilar(text, lastWord) ?? (lastWord > 0 ? findSimilar(text, 0) : undefined))
    if (index === undefined) return notFound
    lastWord = index
    lastCharacter = position >= 0 ? position : places[index].startCharacterIndex
    return words[index].startTime
  })
}
