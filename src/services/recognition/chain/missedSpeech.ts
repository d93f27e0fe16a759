import type { Span } from '../../../engine/alignment/sound/SpeechSound'
import type { AlignedWord } from '../../../engine/Fenra'
import { clip, lengthOf } from './SpeechSplitter'

export interface MissedSpeech {
  /** About where it begins. */
  readonly start: number
  /** How long it lasts, without pauses. */
  readonly seconds: number
}

/** In seconds. Drawn out words and breaths that are taken for speech come to less, and three lost words to more. */
const ENOUGH = 0.9
/** In seconds for each letter. Who always speaks slower than that is measured by the pace of most words. */
const SLOWEST_PACE = 0.1
const SLOWER_THAN_MOST = 1.7
/** In seconds. Nobody stops for so long within a word: a long one would hide a short sentence behind it. */
const PAUSE = 0.5
/** In seconds. Sound fades behind the end of a word, which makes no speech of its own. */
const REST_OF_WORD = 0.1

/**
 * Where somebody speaks for longer than the words there can take: the text must have skipped some. The aligner strews and
 * stretches the words around such a place over it, so that hardly any of it may be without a word.
 */
export function findMissedSpeech(spoken: readonly Span[], words: readonly AlignedWord[]): MissedSpeech[] {
  const paces = words.map(({ start, end, text }) => (end - start) / lettersIn(text)).sort((a, b) => a - b)
  const pace = Math.max(SLOWEST_PACE, SLOWER_THAN_MOST * (paces[paces.length >> 1] ?? 0))
  const missed: { start: number; seconds: number }[] = []
  let surplus = 0
  const beginnings = [{ start: -Infinity, end: -Infinity, text: '' }, ...words]
  beginnings.forEach(({ start, end, text }, index) => {
    const speech = clip(spoken, start, words[index]?.start ?? Infinity)
    const isNew = surplus === 0
    const longest = pace * lettersIn(text)
    const ownSeconds = lengthOf(findSpeechOfWord(speech, text))
    surplus = Math.max(0, surplus + ownSeconds - longest) + lengthOf(speech) - ownSeconds
    if (surplus === 0) return
    if (isNew) {
      // Behind the word, which a cut would part from its sentence: its end would be heard in place of a softer voice.
      const wordEnd = Math.min(end, speech[0].start + longest)
      const rest = speech.find(span => span.end > wordEnd + REST_OF_WORD) ?? speech[0]
      missed.push({ start: Math.max(rest.start, wordEnd), seconds: 0 })
    }
    const last = missed.at(-1)!
    last.seconds = Math.max(last.seconds, surplus)
  })
  return missed.filter(({ seconds }) => seconds >= ENOUGH)
}

/** All but what follows a pause. Between the groups of a number, which may be written as one word, people do stop. */
function findSpeechOfWord(speech: readonly Span[], text: string): readonly Span[] {
  if (/\d/.test(text)) return speech
  const next = speech.findIndex(({ start }, index) => index > 0 && start - speech[index - 1].end >= PAUSE)
  return next < 0 ? speech : speech.slice(0, next)
}

/** As spoken, where a digit is a word, and with one more for what even the shortest word takes. */
const lettersIn = (text: string) => 1 + (text.replace(/\d/g, 'four').match(/\p{L}/gu)?.length ?? 0)
