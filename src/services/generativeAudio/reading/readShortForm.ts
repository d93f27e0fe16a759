import type { LanguageCode } from '../../../protocols/languages'
import { beginsSentence } from '../../../protocols/sentenceGoesOn'
import { findInLanguage } from '../../../protocols/shortForms/findShortForms'
import { languages } from './languages/languages'

/** "dell'art. 5" and "l'ing. Neri", but neither "c'mon." nor "œuvres d'art." */
const article = /^(?!d'art\.)(?:[dl]|un|\p{L}{1,3}ll)'(?=\p{Ll}{2})/iu
/** Also the last full stops of "24/7.", "s/n." and "8 p. m.»." */
const closings = /(["'“”‘’»›)\]},;:!?]|(?<=\/(\d+|n)|["'”’»›)\]])\.)+$/
const isNumber = (word: string) => /^\d|^([IVX]+|[ivx]{2,})(?!\p{L})/u.test(word)
/** "5 mar.", "2nd ed." and "au XIXe s." */
const isCounted = /([\d½¼¾]|^[VX]|^[IVX]{2,}|^I(?=er))(er?|ᵉ|ème|ste?|nd|rd|th)?$/
/** Or the 89th */
const isOne = /^(1|[½¼¾]|\d\/\d|.*\p{L})$/u
const isName = (word: string) => /^\p{Lu}\p{L}/u.test(word)
/** "El P. Ángel", "Estimado D. Juan" and "Infante D. Henrique" */
const beforeTitles =
  /^(El|Las?|Los|Alcalde|Arcebispo|Arzobispo|Bispo|Caro|Conde|Duque|Emperador|Estimado|Imperador|Infante|Marqu[eéê]s|Obispo|Padre|Presidente|Prezado|Pr[ií]ncipe|Querido|Re[iy]|Señor|Senhor)$/
/** Also "J.", but not the first word of a sentence. */
const isGivenName = (word: string) =>
  /^\p{Lu}(\p{Ll}+|\.)$/u.test(word) && !beginsSentence(word) && !beforeTitles.test(word)
/** "Franklin D. Roosevelt" */
const isMiddleInitial = (form: string, previous: string, next: string) =>
  /^\p{Lu}\.$/u.test(form) && isName(next) && isGivenName(previous)

/** Of this many words, at most: "a. a. O." */
const MOST_WORDS = 4
/** How many of those before it can tell its meaning. */
const NEAR = 5

/** What is said for the short form that begins there, one text for each of its words. It ends before `end`. */
export function readShortForm(
  words: readonly string[],
  index: number,
  end: number,
  code: LanguageCode,
): string[] | undefined {
  const near = words.slice(Math.max(0, index - NEAR), index).reverse()
  for (let count = countParts(words, index, end); count > 0; count--) {
    const last = index + count
    // The "e p." of "fig. 3 e p. 5" is no "ep."
    const isApart = count === 2 && /^\p{L} \p{L}{1,2}\./u.test(`${words[index]} ${words[index + 1]}`)
    if (isApart || (count > 1 && !/[.º]/.test(words[last - 1]))) continue
    const written = words.slice(index, last).join('')
    const [before] = article.exec(written) ?? ['']
    const form = written.slice(before.length).replace(closings, '')
    // In "der 2., größere" the full stop belongs to the number.
    const next = (last < end && words[last]) || (/\d\.,$/.test(written) ? ',' : '')
    if (isMiddleInitial(form, near[0] ?? '', next)) return undefined
    const special = count === 1 ? languages[code].readShortForm?.(form, near, next) : undefined
    const said = special ?? findReading(form, near[0] ?? '', next, code)
    // Of "M. A. Jones" each letter keeps its time.
    if (said === undefined || (count > 1 && /^\p{Lu}/u.test(form) && `${said}.` === form)) continue
    const parts = (before + said).split(' ')
    return [...Array.from({ length: count - 1 }, () => parts.shift() ?? ''), parts.join(' ')]
  }
  return undefined
}

function countParts(words: readonly string[], index: number, end: number): number {
  let count = 1
  while (
    count < MOST_WORDS &&
    index + count < end &&
    !/[,;:!?]$/.test(words[index + count - 1]) &&
    /^\p{L}/u.test(words[index + count])
  )
    count++
  return count
}

function findReading(
  written: string,
  previous: string,
  next: string,
  code: LanguageCode,
): string | undefined {
  const { feminineArticles, lacksFullStop } = languages[code]
  const form = lacksFullStop?.(written, previous, next) ? `${written}.` : written
  // "Grazie, dott.ssa."
  const meanings = findInLanguage(form, code) ?? findInLanguage(form.replace(/(?<=\..+)\.$/, ''), code)
  if (!meanings) return undefined
  const { onlyBesideNumbers, beforeNumbers, onlyBeforeNames, titles, goingOn, beforeNames, ending, units } =
    meanings
  // A word would end its sentence there: "every Sun. at 3"
  const isWithinSentence = /..\.$/.test(written) && /^\p{Ll}/u.test(next)
  const isBesideNumber = isNumber(next) || isCounted.test(previous)
  // "2 h 41 min." and "50 in. of snow"
  if (units && isCounted.test(previous) && !/^[IVX]/.test(previous))
    return isOne.test(previous) ? units.one : units.many
  // Also "Fr. K. Weber", but "D. J. Pérez" may have two names.
  const isBeforeName = isName(next) || (/^(\p{Lu}\p{Ll}|\p{Ll}\.)/u.test(written) && /^\p{Lu}\.$/u.test(next))
  const title = (isBeforeName ? onlyBeforeNames : undefined) ?? titles
  if (title && feminineArticles?.test(previous)) return title.replace(/o$|(?<=r)$/, 'a')
  return (
    (isBesideNumber ? (onlyBesideNumbers ?? beforeNumbers) : undefined) ??
    (isWithinSentence ? (beforeNumbers ?? onlyBesideNumbers) : undefined) ??
    title ??
    goingOn ??
    beforeNames ??
    beforeNumbers ??
    ending
  )
}
