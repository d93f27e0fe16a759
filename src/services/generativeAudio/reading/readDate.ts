import type { Language } from './languages/Language'

/** "14/3/1985", "14-03-1985" and, behind an article, "l'8.3.1990" */
export function readDate(word: string, { canBeginWithMonth, months, sayDate }: Language): string | undefined {
  const [, article = '', first, , second, year] =
    /^(\p{L}+')?(\d\d?)([/.-])(\d\d?)\3((?:1[5-9]|20)\d\d)$/u.exec(word) ?? []
  if (!year) return undefined
  const numbers = [Number(first), Number(second)]
  // Nobody knows which is which in "12/05/2024".
  if (canBeginWithMonth && numbers[0] !== numbers[1] && Math.max(...numbers) < 13) return undefined
  const [day, month] = canBeginWithMonth && numbers[1] > 12 ? numbers.reverse() : numbers
  const name = months.split(' ')[month - 1]
  return name && day > 0 && day < 32 ? article + sayDate(day, name, year) : undefined
}
