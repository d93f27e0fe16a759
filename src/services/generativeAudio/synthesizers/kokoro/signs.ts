/** The signs that the model reads. Each group is numbered on from its first. */
const groups: readonly (readonly [first: number, signs: string])[] = [
  [1, ';:,.!?'],
  [9, '—…"()“” \u0303ʣʥʦʨᵝꭧAI'],
  [31, 'O'],
  [33, 'Q'],
  [35, 'ST'],
  [39, 'W'],
  [41, 'Yᵊabcdef'],
  [50, 'hijklmnopqrstuvwxyzɑɐɒæ'],
  [75, 'βɔɕç'],
  [80, 'ɖðʤə'],
  [85, 'ɚɛɜ'],
  [90, 'ɟ'],
  [92, 'ɡ'],
  [99, 'ɥ'],
  [101, 'ɨɪʝ'],
  [110, 'ɯɰŋɳɲɴø'],
  [118, 'ɸθœ'],
  [123, 'ɹ'],
  [125, 'ɾɻ'],
  [128, 'ʁɽʂʃʈʧ'],
  [135, 'ʊʋ'],
  [138, 'ʌɣɤ'],
  [142, 'χʎ'],
  [147, 'ʒʔ'],
  [156, 'ˈˌː'],
  [162, 'ʰ'],
  [164, 'ʲ'],
  [169, '↓'],
  [171, '→↗↘'],
  [177, 'ᵻ'],
]
const numbers = new Map(
  groups.flatMap(([first, signs]) => Array.from(signs, (sign, index) => [sign, first + index] as const)),
)

export const SH = numbers.get('ʃ')

/** English was taught with signs of its own for some sounds; in other languages the same ones are right. */
const englishSigns: Readonly<Record<string, string>> = { r: 'ɹ', x: 'k', ɬ: 'l', ʲ: 'j' }

export interface Sign {
  readonly number: number
  /** The index of its word. */
  readonly word: number
  /** Rather than a mark or a blank. */
  readonly isSound: boolean
}

/** From the phonemes and the mark of each word. */
export function toSigns(
  words: readonly { readonly phonemes: string; readonly mark: string }[],
  isEnglish: boolean,
): Sign[] {
  return words.flatMap(({ phonemes, mark }, word) => {
    // As in "(en)", around a word that is said as in another language.
    const sounds = Array.from(
      phonemes.replace(/\([a-z-]+\)/g, ''),
      sign => (isEnglish && englishSigns[sign]) || sign,
    )
    const blank = word < words.length - 1 && (phonemes || mark) ? ' ' : ''
    return [
      ...sounds.map(sign => ({ number: numbers.get(sign), word, isSound: sign !== ' ' })),
      ...Array.from(mark + blank, sign => ({ number: numbers.get(sign), word, isSound: false })),
    ].filter((sign): sign is Sign => sign.number !== undefined)
  })
}
