/** What ° counts. Before any other word it stands for degrees. */
const countedNouns = new Set(
  [
    'piso puesto lugar premio grado nivel grupo capítulo artículo turno tiempo',
    'día año trimestre semestre siglo aniversario período',
    'enero febrero marzo abril mayo junio julio agosto septiembre octubre noviembre diciembre',
    'piano posto classificato livello gruppo capitolo articolo turno tempo atto',
    'giorno anno secolo anniversario periodo',
    'gennaio febbraio aprile maggio giugno luglio settembre ottobre novembre dicembre',
    'andar prêmio colocado grau nível artigo dia ano século aniversário',
    'janeiro fevereiro março maio junho julho setembro outubro novembro dezembro',
  ].flatMap(words => words.split(' ')),
)

/**
 * "1.º", and the ordinals that are typed as "1°" or "1a", since few keyboards have the right signs. eSpeak NG reads "1º"
 * and "1ª".
 */
export function readMarkedOrdinal(word: string, behind: readonly string[]): string | undefined {
  if (/^\d+\.[ºª]$/.test(word)) return word.replace('.', '')
  const [, number, ending] = /^(\d\d?(?=°)|\d)([°oa])$/.exec(word) ?? []
  const [next = '', afterNext = ''] = behind
  const isOrdinal =
    ending === '°'
      ? countedNouns.has((next === 'de' ? afterNext : next).toLowerCase())
      : /^(de$|\p{Ll}{4})/u.test(next)
  return number && isOrdinal ? number + (ending === 'a' ? 'ª' : 'º') : undefined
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
  [previous = '']: readonly string[],
  [next = '']: readonly string[],
  { kings, queens }: Rulers,
): string | undefined {
  const number = readRoman(word)
  if (!number) return undefined
  // "X Window" begins no row.
  const leadsName =
    (previous || word.length > 1) &&
    /^(|el|la|del?|en|[oa]|d[oa]|n[oa])$/i.test(previous) &&
    /^\p{Lu}\p{Ll}/u.test(next)
  if (number <= 10) {
    if (queens.test(previous) || (leadsName && next.endsWith('a'))) return `${number}ª`
    if (kings.test(previous) || leadsName) return `${number}º`
  }
  return word.length > 1 || /^s[ié][gc]u?lo$/.test(previous) ? `${number}` : undefined
}
