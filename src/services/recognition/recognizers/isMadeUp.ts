import type { Written } from './WhisperDecoder'

/**
 * Of music and coughs, Whisper writes words too, but is less sure that somebody speaks, and of what. Only where it repeats
 * a word is it sure. Where speech begins in the middle of a sentence, it takes that for silence, too, but writes well what
 * is said.
 */
export function isMadeUp(chanceOfSilence: number, { confidence, tokens, isEndless }: Written): boolean {
  if (chanceOfSilence <= 0.6) return chanceOfSilence > 0.3 && confidence < -1
  return confidence < -0.55 || isEndless || new Set(tokens).size < 4
}
