/**
 * "1.º", and the ordinals that are typed as "1°" or "1a", since few keyboards have the right signs. eSpeak NG reads "1º"
 * and "1ª". "5° sotto zero" and "5° a Milano" stay degrees.
 */
export function readMarkedOrdinal(word: string, next: string): string | undefined {
  if (/^\d+\.[ºª]$/.test(word)) return word.replace('.', '')
  const [, number, ending] = /^(\d)([°oa])$/.exec(word) ?? []
  if (!number || !/^(de$|(?!sotto|sopra|bajo|abaixo)\p{Ll}{4})/u.test(next)) return undefined
  return number + (ending === 'a' ? 'ª' : 'º')
}

/** "XIV" is 14. Undefined for all but 1 to 39: what looks like a higher one is rather "CD" or "XL". */
export function readRoman(word: string): number | undefined {
  const [, tens, units] = /^(X{0,3})(|I{1,3}|IV|VI{0,3}|IX)$/.exec(word) ?? []
  if (!word || tens === undefined) return undefined
  return tens.length * 10 + ['', 'I', 'II', 'III', 'IV', 'V', 'VI', 'VII', 'VIII', 'IX'].indexOf(units)
}

interface Rulers {
  readonly kings: RegExp
  readonly queens: RegExp
}

/**
 * In Spanish and Portuguese "Felipe VI" and "la II Guerra" are ordinals up to the tenth, and "Alfonso XIII" and "siglo
 * XIX" just numbers.
 */
export function readRomanOrdinal(
  word: string,
  previous: string,
  next: string,
  { kings, queens }: Rulers,
): string | undefined {
  const number = readRoman(word)
  if (!number) return undefined
  const leadsName = /^(|el|la|del?|en|[oa]|d[oa]|n[oa])$/i.test(previous) && /^\p{Lu}\p{Ll}/u.test(next)
  if (number <= 10) {
    if (queens.test(previous) || (leadsName && next.endsWith('a'))) return `${number}ª`
    if (kings.test(previous) || leadsName) return `${number}º`
  }
  return word.length > 1 || /^s[ié][gc]u?lo$/.test(previous) ? `${number}` : undefined
}
