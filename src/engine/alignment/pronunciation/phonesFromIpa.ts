import type { Pronunciation } from '../search/phoneGraph'

/** For each of the English model's phones, the signs of the phonetic alphabet that come nearest to it. */
const nearestSigns = {
  AA: 'a ɑ ɒ ɑ̃',
  AE: 'æ ɛ̃',
  AH: 'ɐ ʌ ə œ œ̃',
  AO: 'ɔ',
  AW: 'aʊ',
  AY: 'aɪ',
  EH: 'ɛ',
  ER: 'ɜ ɚ',
  EY: 'e eɪ',
  IH: 'ɪ ᵻ ɨ',
  IY: 'i',
  OW: 'o oʊ əʊ ɔ̃',
  OY: 'ɔɪ ɔø ɔʏ',
  UH: 'ʊ ʏ ø ɵ',
  UW: 'u y',
  B: 'b β',
  CH: 'tʃ',
  D: 'd ɾ',
  DH: 'ð',
  F: 'f',
  G: 'ɡ g ɣ',
  HH: 'h ɦ x χ ʁ',
  JH: 'dʒ',
  K: 'k',
  L: 'l ɫ ɬ',
  M: 'm ɱ',
  N: 'n',
  'N Y': 'ɲ',
  NG: 'ŋ',
  P: 'p',
  R: 'r ɹ ʀ',
  S: 's',
  SH: 'ʃ ç',
  T: 't ʔ',
  TH: 'θ',
  V: 'v ʋ',
  W: 'w ɥ',
  Y: 'j ʝ ʎ',
  Z: 'z',
  ZH: 'ʒ',
}

const phonesOfSign = new Map(
  Object.entries(nearestSigns).flatMap(([phones, signs]) =>
    signs.split(' ').map(sign => [sign, phones.split(' ')] as const),
  ),
)
const longestSign = new RegExp(
  [...phonesOfSign.keys()].sort((one, other) => other.length - one.length).join('|'),
  'gu',
)
/** As in "(en)", around a word that is said as in another language. */
const changeOfLanguage = /\([a-z-]+\)/g

/** Marks of stress and length are dropped. None where nothing is said. */
export function phonesFromIpa(ipa: string, language: string): Pronunciation[] {
  const signs = ipa.replace(changeOfLanguage, '').match(longestSign) ?? []
  const phones = signs.flatMap(sign => phonesOfSign.get(sign)!)
  if (phones.length === 0) return []
  const mayDropEnding = language === 'fr' && phones.length > 1 && signs.at(-1) === 'ə'
  return mayDropEnding ? [phones, phones.slice(0, -1)] : [phones]
}
