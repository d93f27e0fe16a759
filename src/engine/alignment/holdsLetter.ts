/** The words that an aligner answers. Its callers count them by this rule: one too many or too few fails them all. */
export const holdsLetter = (text: string) =>
  /[a-z]/i.test(text.normalize('NFD').replace(/\p{Diacritic}/gu, ''))
