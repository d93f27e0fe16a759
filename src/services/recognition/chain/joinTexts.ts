import type { AlignedWord } from '../../../engine/Fenra'

/** In seconds. Behind a longer pause, a capital is more likely a new sentence than made by the cut. */
const LONGEST_PAUSE = 1.5

/**
 * Texts that were recognised apart, one after the other. A recogniser ends and begins each as a sentence, also where it
 * was cut in the middle of one: "to the east. or" and "the process, Produced by".
 */
export function joinTexts(texts: readonly (readonly AlignedWord[])[]): AlignedWord[] {
  const joined: AlignedWord[] = []
  for (const [first, ...others] of texts) {
    if (!first) continue
    const last = joined.at(-1)
    if (last && /^\p{Ll}/u.test(first.text)) {
      joined[joined.length - 1] = { ...last, text: last.text.replace(/(?<=\p{L}{3})\.$/u, '') }
    }
    const goesOn = last && first.start - last.end < LONGEST_PAUSE && /[\p{L},;]$/u.test(last.text)
    joined.push(
      goesOn && !isName(first.text, others) ? { ...first, text: lowerFirst(first.text) } : first,
      ...others,
    )
  }
  return joined
}

/** Such as "I'm" and "BBC", and what is written with a capital further on, too. */
function isName(text: string, others: readonly AlignedWord[]): boolean {
  const [word] = text.match(/^[\p{L}\p{N}]+/u) ?? ['']
  if (word === 'I' || /^.\p{Lu}/u.test(word)) return true
  return others.some(
    (other, index) => other.text.startsWith(word) && !/[.?!]$/.test(others[index - 1]?.text ?? ''),
  )
}

const lowerFirst = (text: string) => text[0].toLowerCase() + text.slice(1)
