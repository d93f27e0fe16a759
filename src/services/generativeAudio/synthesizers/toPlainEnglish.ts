const spellings: Readonly<Record<string, string>> = {
  ß: 'ss',
  æ: 'ae',
  œ: 'oe',
  ø: 'o',
  ł: 'l',
  đ: 'd',
  ð: 'th',
  þ: 'th',
  ı: 'i',
  '⁄': '/',
  '×': ' times ',
  '°': ' degrees ',
  '€': ' euros ',
  '£': ' pounds ',
}

/** Flite drops all that isn't ASCII: "café" would be "caf". Gives no, one or several words that it can read. */
export const toPlainEnglish = (word: string): string[] =>
  word
    // "£20pp" and "5½%"
    .replace(/([€£])(\d+(?:[.,]\d+)*(?:[kmbt]n?\b)?)/gi, '$2$1')
    .replace(/(\d)([¼½¾])/g, '$1 $2')
    .normalize('NFKD')
    .replace(/[\p{M}\p{Cf}]/gu, '')
    .replace(/[^ -~]/gu, character => spellings[character.toLowerCase()] ?? ' ')
    .replace(/ +(?=[.,;:!?])/g, '')
    .split(' ')
    .filter(text => /[a-z\d&%+=@$#]/i.test(text))
