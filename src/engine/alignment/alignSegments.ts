import type { AlignedWord } from '../Fenra'
import { mapAhead } from '../programs/mapAhead'
import { type ForcedAligner, SEARCH_COUNT } from './ForcedAligner'
import { holdsLetter } from './holdsLetter'
import { SpeechSound, SURROUNDING_SECONDS } from './sound/SpeechSound'

/** Gives the words of one segment after the other, as `Aligner` describes them. */
export function alignSegments(
  aligner: ForcedAligner,
  blocks: AsyncIterable<Int16Array>,
  segments: readonly AlignedWord[],
  languageCode: string,
  signal?: AbortSignal,
): AsyncGenerator<AlignedWord[]> {
  return mapAhead(cutOut(segments, blocks), 2 * SEARCH_COUNT, async ({ excerpt, text }) => {
    const words = await aligner.align(excerpt, text, languageCode, { signal })
    return words
      .filter(word => !word.isAdded && holdsLetter(word.text))
      .map(({ text, start, end }) => ({ text, start, end }))
  })
}

async function* cutOut(segments: readonly AlignedWord[], blocks: AsyncIterable<Int16Array>) {
  segments.forEach(({ start, end }, index) => {
    if (!(start >= (segments[index - 1]?.start ?? 0) && end >= start)) {
      throw new Error(`The segment from ${start} to ${end} s is out of order.`)
    }
  })
  const sound = new SpeechSound()
  const take = (segment: AlignedWord) => ({ excerpt: sound.excerpt(segment), text: segment.text })
  let next = 0
  for await (const block of blocks) {
    sound.append(block)
    while (next < segments.length && segments[next].end + SURROUNDING_SECONDS <= sound.end) {
      yield take(segments[next++])
    }
    if (next === segments.length) return
    sound.forgetBefore(segments[next].start)
  }
  yield* segments.slice(next).map(take)
}
