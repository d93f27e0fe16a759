import type { AcousticModel } from '../model/AcousticModel'
import { FRAMES_PER_SECOND } from '../sound/cepstra'
import { computeFeatures } from '../sound/features'
import type { Span, SpeechExcerpt } from '../sound/SpeechSound'
import { findBestPath, type LabelledFrames } from './findBestPath'
import { buildPhoneGraph, type Label, type Pronunciation } from './phoneGraph'
import { buildStateGraph, FEWEST_FRAMES_OF_HESITATION } from './stateGraph'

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
  const frames = computeFeatures(excerpt)
  const search = (places: readonly boolean[]) =>
    findBestPath(model, buildStateGraph(model, buildPhoneGraph(words, places)), frames)
  let path = search(mayHesitate)
  const doubtful = findDoubtfulHesitations(path ?? [])
  // Just leaving them out would leave a piece of a word to nobody.
  if (doubtful.size) path = search(mayHesitate.map((may, place) => may && !doubtful.has(place)))

  const toTime = (frame: number) => Math.min(excerpt.end, excerpt.start + frame / FRAMES_PER_SECOND)
  return path?.flatMap(({ label, start, end }) =>
    label === null ? [] : { label, start: toTime(start), end: toTime(end) },
  )
}

/**
 * The places of those that last hardly longer than they must. Such a one was stretched to that length, mostly over a
 * word that the text has got wrong, and removing it as a filler would cut into speech.
 */
function findDoubtfulHesitations(path: readonly LabelledFrames[]): Set<number> {
  const places = new Set<number>()
  let place = 0
  for (const { label, start, end } of path) {
    if (typeof label === 'number') place = label + 1
    else if (label && end - start <= FEWEST_FRAMES_OF_HESITATION + 1) places.add(place)
  }
  return places
}
