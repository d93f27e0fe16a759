import type { Language } from './languages/Language'

/** "14/3/1985", "14-03-1985" and, behind an article, "l'8.3.1990" */
export function readDate(word: string, { months = '', sayDate }: Language): string | undefined {
  const [, article = '', day, , month, year] =
    /^(\p{L}+')?(\d\d?)([/.-])(\d\d?)\3((?:1[5-9]|20)\d\d)$/u.exec(word) ?? []
  const name = months.split(' ')[Number(month) - 1]
  if (!name || !sayDate || Number(day) < 1 || Number(day) > 31) return undefined
  return article + sayDate(Number(day), name, year)
}
