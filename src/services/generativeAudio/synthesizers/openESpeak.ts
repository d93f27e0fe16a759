import loadESpeak, { type ESpeak } from '@echogarden/espeak-ng-emscripten'

const loading = loadESpeak()
let eSpeak: ESpeak | undefined

export async function openESpeak(voice: string): Promise<ESpeak> {
  eSpeak ??= new (await loading).eSpeakNGWorker()
  if (eSpeak.set_voice(voice) !== 0) throw new Error(`eSpeak NG has no voice ${voice}.`)
  return eSpeak
}

const isSilent = (text: string) => /^[-_]*$/.test(text)
const endsWithShortForm = (text: string) => /[\p{L}\p{N}].*[.,]$/u.test(text)

/** The words as one text, in which an event tells its position, and the word that is said there. */
export function joinWords(words: readonly string[]) {
  const texts = words.map(word => withoutRareAccents(withoutMarkup(word)))
  const wordAt: number[] = []
  let next = texts.length - 1
  for (const [index, text] of [...texts.entries()].reverse()) {
    // Of "yes - no", the second word's event names the dash.
    const word = isSilent(text) ? next : index
    // Of "ca. fünf", it names the blank, but so does that of the second word for "½".
    const atBlank = endsWithShortForm(text) ? next : word
    wordAt.push(atBlank, ...Array.from(text, () => word))
    next = word
  }
  wordAt.reverse()
  return { text: texts.join(' '), findWord: (position: number): number | undefined => wordAt[position - 1] }
}

/** It would obey tags, phonemes in double brackets, and commands after a control character. */
const withoutMarkup = (word: string) => word.normalize().replace(/[<>[\]\p{Cc}]/gu, ' ')

/** It would spell out "phở", letter by letter. */
const withoutRareAccents = (word: string) =>
  word.replace(/[\u1E00-\u1EFF]/g, letter => letter.normalize('NFD').replace(/\p{M}/gu, ''))
