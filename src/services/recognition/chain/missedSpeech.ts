import type { Span } from '../../../engine/alignment/sound/SpeechSound'
import { clip } from './SpeechSplitter'

/** In seconds. Between two words that follow each other, a sound is dragged out or a breath is taken for speech. */
const SHORTEST = 0.4
/** In all. A whole text leaves hardly anything, and one that lacks three words leaves more. */
const ENOUGH = 0.9

/**
 * The speech that has no words, where that is so much that the text must have skipped some. The aligner strews the words
 * behind it over the place, so this tells how much was skipped, but only about where.
 */
export function findMissedSpeech(spoken: readonly Span[], words: readonly Span[]): Span[] {
  const edges = [-Infinity, ...words.flatMap(({ start, end }) => [start, end]), Infinity]
  const missed: Span[] = []
  for (let index = 0; index < edges.length; index += 2) {
    const speech = clip(spoken, edges[index], edges[index + 1])
    if (lengthOf(speech) >= SHORTEST) missed.push(...speech)
  }
  return lengthOf(missed) >= ENOUGH ? missed : []
}

export const lengthOf = (spans: readonly Span[]) =>
  spans.reduce((sum, { start, end }) => sum + end - start, 0)
