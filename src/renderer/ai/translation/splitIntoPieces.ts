import { splitLongText } from './splitLongText'

/** The most characters of one request, for all its languages together. */
export const ACSTranslationCharacterLimit = 50_000

/** A text that is longer than the budget is cut between sentences, or between words where it has too few of those. */
export function splitIntoPieces(text: string, budget: number): string[] {
  if (text.length <= budget) return [text]
  const wantedCount = Math.floor(text.length / budget) + 1
  const sentences = text.trim().split(/(?<=[.!?])\s+/)
  if (sentences.length < wantedCount) {
    return splitLongText(text.replace(/\s/g, ' '), Math.ceil(text.length / wantedCount)).filter(Boolean)
  }
  const pieces = [sentences[0]]
  for (const sentence of sentences.slice(1)) {
    if (pieces.at(-1)!.length + sentence.length < budget) pieces[pieces.length - 1] += ` ${sentence}`
    else pieces.push(sentence)
  }
  return pieces
}
