import type { AcousticModel } from '../model/AcousticModel'
import { FRAMES_PER_SECOND } from '../sound/cepstra'
import { computeFeatures } from '../sound/features'
import type { Span, SpeechExcerpt } from '../sound/SpeechSound'
import { findBestPath } from './findBestPath'
import { buildPhoneGraph, type Label, type Pronunciation } from './phoneGraph'
import { buildStateGraph } from './stateGraph'

export interface SpokenWords {
  readonly excerpt: SpeechExcerpt
  /** For each word, the ways in which it may be said. */
  readonly words: readonly (readonly Pronunciation[])[]
  /** Before each word and after the last: whether to listen for the hesitations of English. */
  readonly mayHesitate: readonly boolean[]
}

export interface TimedLabel extends Span {
  readonly label: NonNullable<Label>
}

/** Every word once and in order, with the hesitations between them. Undefined when they can't be said that fast. */
export function timeWords(
  model: AcousticModel,
  { excerpt, words, mayHesitate }: SpokenWords,
): TimedLabel[] | undefined {
  const graph = buildStateGraph(model, buildPhoneGraph(words, mayHesitate))
  const toTime = (frame: number) => Math.min(excerpt.end, excerpt.start + frame / FRAMES_PER_SECOND)
  return findBestPath(model, graph, computeFeatures(excerpt))?.flatMap(({ label, start, end }) =>
    label === null ? [] : { label, start: toTime(start), end: toTime(end) },
  )
}
