import type { Written } from './WhisperDecoder'

/**
 * Of music and coughs, Whisper writes words too, but is less sure that somebody speaks, and of what. It is sure only where
 * it repeats a word, and of whole lines that it knows from films, as what stands there when nobody speaks. Where speech
 * begins in the middle of a sentence, it takes that for silence, too, but writes well what is said.
 */
export function isMadeUp(
  chanceOfSilence: number,
  { confidence, tokens, isEndless }: Written,
  text: string,
): boolean {
  if (chanceOfSilence <= 0.6) return chanceOfSilence > 0.3 && confidence < -1
  const goesOn = /^\s*\p{Ll}/u.test(text)
  return !goesOn || confidence < -0.55 || isEndless || new Set(tokens).size < 4
}
