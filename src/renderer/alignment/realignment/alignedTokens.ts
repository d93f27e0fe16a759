// Aligners differ in whether "don't" is one word or two. So every answer is split, and joined again by the transcript.

import type { AlignedWord } from '../../../engine/Fenra'
import type { Seconds } from '../../../engine/times'
import { isUnknownWord, splitIntoTokens, textsMatch } from '../alignerTexts'

/** A millisecond, less what subtracting seconds may round away. */
const MAX_WORD_OVERLAP_ALLOWANCE_SECONDS = 0.001 - 1e-9

/** The tokens of a word share its time equally. */
export function splitAlignedWordsOnMfaPunctuation(words: readonly AlignedWord[]): AlignedWord[] {
  return words.flatMap(({ text, start, end }) => {
    const tokens = splitIntoTokens(text)
    const edge = (index: number) =>
      index === tokens.length ? end : start + (index * (end - start)) / tokens.length
    return tokens.map((token, index) => ({ text: token, start: edge(index), end: edge(index + 1) }))
  })
}

/** Cuts off what is only a rounding, and fails for any real overlap, and for a time that is no number. */
export function resolveAlignedWordOverlaps(
  startTime: Seconds,
  endTime: Seconds,
  words: readonly AlignedWord[],
) {
  const resolved: AlignedWord[] = []
  words.forEach(({ text, start, end }, index) => {
    const previousEnd = resolved.at(-1)?.end ?? startTime
    const nextStart = words[index + 1]?.start ?? endTime
    const overlap = `Overlapping aligned word timing. Aligned word '${text}'`
    if (!(previousEnd - start < MAX_WORD_OVERLAP_ALLOWANCE_SECONDS)) {
      throw new Error(
        `${overlap} start time ${start} overlaps with previous word end time (or audio start time) at ${previousEnd}`,
      )
    }
    if (!(end - nextStart < MAX_WORD_OVERLAP_ALLOWANCE_SECONDS)) {
      throw new Error(
        `${overlap} end time ${end} overlaps with next word end time (or audio end time) at ${nextStart}`,
      )
    }
    resolved.push({ text, start: Math.max(start, previousEnd), end: Math.min(end, nextStart) })
  })
  return resolved
}

/** Gives the transcript's word with the time of its tokens, which begin at `firstIndex`, and the index of the last. */
export function unsplitMfaSplitWordsWithPunctuation(
  displayText: string,
  firstIndex: number,
  words: readonly AlignedWord[],
): [word: AlignedWord, lastIndex: number] {
  const tokens = splitIntoTokens(displayText).map(token => token.toLowerCase())
  // A text also matches its first token when the others are mere punctuation, and those must not be left over.
  const hasSecondToken = tokens.length > 1 && tokens[1] === words[firstIndex + 1]?.text.toLowerCase()
  if (!hasSecondToken && textsMatch(displayText, words[firstIndex].text))
    return [words[firstIndex], firstIndex]

  const failure = `Word realignment error in the middle of unsplitting for word ${displayText}.`
  let next = firstIndex
  let metUnknown = false
  for (const token of tokens) {
    const text = words[next]?.text
    if (text === undefined) {
      throw new Error(
        `${failure} Went out of bound for AlignedWords while trying to merge split words together.`,
      )
    }
    if (token === text.toLowerCase()) next++
    else if (isUnknownWord(text)) {
      console.warn(`Warning, aligner returned an unknown word for a part of ${displayText}`)
      metUnknown = true
      next++
    } else if (!metUnknown) {
      throw new Error(
        `${failure} Input word token ${token} does not match aligned word ${text} and cannot be merged.`,
      )
    }
  }
  return [{ text: displayText, start: words[firstIndex].start, end: words[next - 1].end }, next - 1]
}
