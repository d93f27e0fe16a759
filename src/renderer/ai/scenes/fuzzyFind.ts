import { diffStartsWithRemove, diffTranscripts, type TranscriptDiff } from './diffTranscripts'
import { type Words, wordTimingToPlaintext } from './timedWords'

interface FuzzyCandidate {
  /** From 0 to 1. */
  similarity: number
  /** Of its first word; -1 when nothing is alike. */
  index: number
  candidate: string
  diff: TranscriptDiff
}

const noCandidate: FuzzyCandidate = { similarity: 0, index: -1, candidate: '', diff: diffTranscripts('', '') }
const worthACloserLook = 0.2

/** The stretch of the words that is most like the text: first in strides of the text's length, then word by word. */
export function fuzzyFind(searchText: string, words: Words, startIndex = 0): FuzzyCandidate {
  const windowSize = searchText.split(' ').length
  const steps = Math.ceil(words.length / windowSize)
  return fuzzyFindRecursive(searchText, words, startIndex, windowSize, steps, windowSize, noCandidate)
}

function fuzzyFindRecursive(
  searchText: string,
  words: Words,
  startIndex: number,
  windowSize: number,
  steps: number,
  stepSize: number,
  bestSoFar: FuzzyCandidate,
): FuzzyCandidate {
  let best = bestSoFar
  const end = Math.min(startIndex + steps * stepSize, words.length)
  for (let index = startIndex; index < end; index += stepSize) {
    const candidate = wordTimingToPlaintext(words.slice(index, index + windowSize))
    const diff = diffTranscripts(candidate, searchText)
    const similarity = 1 - (diff.addedWords + diff.removedWords) / diff.totalWords
    if (stepSize === 1) {
      // A window that begins with words which the text lacks starts too early.
      if (similarity > best.similarity && !diffStartsWithRemove(diff))
        best = { similarity, index, candidate, diff }
    } else if (similarity > worthACloserLook) {
      const from = Math.max(index - windowSize, 0)
      best = fuzzyFindRecursive(searchText, words, from, windowSize, 2 * windowSize, 1, best)
    }
  }
  return best
}
