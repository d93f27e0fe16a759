import type { Language } from './languages/Language'

/** What stays together until the words are cut apart again */
const joint = '\u00A0'

/** What is said for the words of telephone numbers, digit by digit, and nothing for the others. */
export function readTelephones(
  words: readonly string[],
  { telephones }: Language,
): readonly (string | undefined)[] {
  if (!telephones) return []
  const text = words.join(' ')
  const said = text.replace(telephones, number =>
    number.replace(/\d+/g, spellDigits).replace(/(?<=\d)[-./](?=\d)/g, `,${joint}`),
  )
  if (said === text) return []
  return said
    .split(' ')
    .map((word, index) => (word === words[index] ? undefined : word.replaceAll(joint, ' ')))
}

/** "1-800" is "one eight hundred". */
const spellDigits = (digits: string) => (/^[1-9]00$/.test(digits) ? digits : [...digits].join(joint))
