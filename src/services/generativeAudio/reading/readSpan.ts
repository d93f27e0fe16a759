import type { Language } from './languages/Language'

/** "Mon–Fri", "lun-vie" and "June–August" */
export function readSpan(word: string, { weekdays, months, to }: Language): string | undefined {
  const ends = word.toLowerCase().split(/[–-]/)
  if (ends.length !== 2) return undefined
  for (const names of [weekdays, months]) {
    const [first, last] = ends.map(end => findName(end, names))
    if (first && last) return `${first} ${to} ${last}`
  }
  return undefined
}

const findName = (written: string, names: string) => {
  const start = written.replace(/\.$/, '')
  return start.length < 3 ? undefined : names.split(' ').find(name => name.startsWith(start))
}

const isTime = (word: string, next: string) =>
  /^\d\d?([:h]\d\d|h|(:\d\d)?[ap]m)([–-]|$)/.test(word) ||
  (/^\d\d?$/.test(word) && /^([ap]\.?m\b|h$)/.test(next))

/** "Sat 10 a.m." and "Mon – Fri", where "sat" and "sun" would be other words */
export function readDay(words: readonly string[], index: number, language: Language): string | undefined {
  if (!/^\p{Lu}\p{Ll}{2,4}[.,]?$/u.test(words[index])) return undefined
  const isBesideTime = isTime(words[index + 1] ?? '', words[index + 2] ?? '')
  const isInSpan = [index - 1, index + 1].some(place => isDashOfSpan(words, place, language))
  return isBesideTime || isInSpan
    ? findName(words[index].toLowerCase().replace(',', ''), language.weekdays)
    : undefined
}

/** Whether the dash at that place stands between two days or two times: "Mon – Fri" and "9 a.m. – 5 p.m." */
export function isDashOfSpan(words: readonly string[], index: number, { weekdays }: Language): boolean {
  if (!/^[–-]$/.test(words[index] ?? '')) return false
  const [earlier = '', previous = '', , next = '', afterNext = ''] = [-2, -1, 0, 1, 2].map(offset =>
    words[index + offset]?.replace(/[.,;:!?]+$/, ''),
  )
  const isDay = (word: string) => !!findName(word.toLowerCase(), weekdays)
  // A client that cuts the text at each full stop has sent "Mon." by itself.
  const isAtCut = index === 0 && /^\p{Lu}\p{Ll}{2,4}\./u.test(words[1] ?? '') && isDay(next)
  const isTimeBefore = isTime(previous, '') || isTime(earlier, previous) || index === 0
  return isAtCut || (isDay(previous) && isDay(next)) || (isTimeBefore && isTime(next, afterNext))
}
