import type { AcousticModel } from '../model/AcousticModel'
import { FRAMES_PER_SECOND } from '../sound/cepstra'
import { computeFeatures } from '../sound/features'
import type { Span, SpeechExcerpt } from '../sound/SpeechSound'
import { findBestPath, type LabelledFrames } from './findBestPath'
import { buildPhoneGraph, hesitations, type Label, type Pronunciation } from './phoneGraph'
import { buildStateGraph, fewestFramesOfHesitation } from './stateGraph'

export interface SpokenWords {
  readonly excerpt: SpeechExcerpt
  /** For each word, the ways in which it may be said. */
  readonly words: readonly (readonly Pronunciation[])[]
  /** Before each word and after the last: whether to listen for the hesitations of English. */
  readonly mayHesitate: readonly boolean[]
  /** For each word, whether it is such a hesitation itself. There is no listening for others beside it. */
  readonly areHesitations: readonly boolean[]
  /** For each word, whether a sentence ends with it, and another follows. */
  readonly endSentences: readonly boolean[]
}

export interface TimedLabel extends Span {
  readonly label: NonNullable<Label>
}

/** Every word once and in order, with the hesitations between them. Undefined when they can't be said that fast. */
export function timeWords(model: AcousticModel, spoken: SpokenWords): TimedLabel[] | undefined {
  const { excerpt, words, mayHesitate, areHesitations, endSentences } = spoken
  const frames = computeFeatures(excerpt)
  const search = (doubtful: ReadonlySet<number>) => {
    const without = (some: readonly boolean[]) => some.map((is, place) => is && !doubtful.has(place))
    const phones = buildPhoneGraph(words, without(mayHesitate), without(areHesitations), endSentences)
    return findBestPath(model, buildStateGraph(model, phones), frames)
  }
  let path = search(new Set())
  // Where nothing fits, the text's own hesitations may have asked for too much time.
  const doubtful = path ? findDoubtfulHesitations(path, spoken) : new Set(words.keys())
  // Just leaving them out would leave a piece of a word to nobody.
  if (doubtful.size) path = search(doubtful)

  const toTime = (frame: number) => Math.min(excerpt.end, excerpt.start + frame / FRAMES_PER_SECOND)
  return path?.flatMap(({ label, start, end }) =>
    label === null ? [] : { label, start: toTime(start), end: toTime(end) },
  )
}

/**
 * The places of those that last hardly longer than they must; a word's own place is the one before it. Such a one was
 * stretched to that length, mostly over a word that the text has got wrong, and removing it as a filler would cut into
 * speech.
 */
function findDoubtfulHesitations(
  path: readonly LabelledFrames[],
  { words, areHesitations }: SpokenWords,
): Set<number> {
  const places = new Set<number>()
  let place = 0
  for (const { label, start, end } of path) {
    const length = end - start
    if (typeof label === 'number') {
      if (areHesitations[label] && length <= fewestFramesOfHesitation(words[label][0])) places.add(label)
      place = label + 1
    } else if (label && length <= fewestFramesOfHesitation(hesitations.uh) + 1) places.add(place)
  }
  return places
}
