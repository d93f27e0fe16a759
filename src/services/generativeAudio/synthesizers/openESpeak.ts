import loadESpeak, { type ESpeak } from '@echogarden/espeak-ng-emscripten'

const loading = loadESpeak()
let eSpeak: ESpeak | undefined

export async function openESpeak(voice: string): Promise<ESpeak> {
  eSpeak ??= new (await loading).eSpeakNGWorker()
  if (eSpeak.set_voice(voice) !== 0) throw new Error(`eSpeak NG has no voice ${voice}.`)
  return eSpeak
}

/** The words as one text, in which an event tells its position, and the word that lies there. */
export function joinWords(words: readonly string[]) {
  const texts = words.map(word => withoutRareAccents(withoutMarkup(word)))
  const wordAt = texts.flatMap((text, index) => [...`${text} `].map(() => index))
  return { text: texts.join(' '), findWord: (position: number): number | undefined => wordAt[position - 1] }
}

/** It would obey tags, phonemes in double brackets, and commands after a control character. */
const withoutMarkup = (word: string) => word.normalize().replace(/[<>[\]\p{Cc}]/gu, ' ')

/** It would spell out "phở", letter by letter. */
const withoutRareAccents = (word: string) =>
  word.replace(/[\u1E00-\u1EFF]/g, letter => letter.normalize('NFD').replace(/\p{M}/gu, ''))
