import { currencies, type ReadLanguage, sumJoiners, units } from './shortForms'

/** A word with digits as it is said; any other stays. `next` is the word behind it. */
export function readFigures(word: string, language: ReadLanguage, next = ''): string {
  if (!/\d/.test(word)) return word.replace(/[—–]/g, ', ')
  const read = readSum(word, language) ?? readMeasure(word, language)
  if (read) return read
  return language === 'en' ? readEnglish(word, next) : word
}

/** "$12.50" and "12,50€". */
function readSum(word: string, language: ReadLanguage): string | undefined {
  const [, before, amount, behind] = /^(\D{0,2})(\d[\d.,]*)(\D?)$/.exec(word) ?? []
  const currency = currencies[language][before || behind]
  if (!currency) return undefined
  const [, whole, hundredths] = /^(.*?)(?:[.,](\d\d))?$/.exec(amount)!
  const parts = Number(hundredths ?? 0)
  const sum = `${whole} ${whole === '1' ? currency.one : currency.many}`
  if (!parts) return sum
  const rest = `${parts} ${parts === 1 ? currency.part : currency.parts}`
  return Number(whole) === 0 ? rest : `${sum} ${sumJoiners[language]} ${rest}`
}

/** "10km" */
function readMeasure(word: string, language: ReadLanguage): string | undefined {
  const [, count, sign] = /^(\d[\d.,]*)(\D+)$/.exec(word) ?? []
  const unit = sign && units[language][sign]
  return unit && `${count} ${unit}`
}

const decades = [
  '',
  'tens',
  'twenties',
  'thirties',
  'forties',
  'fifties',
  'sixties',
  'seventies',
  'eighties',
  'nineties',
]

function readEnglish(word: string, next: string): string {
  const [, century, year, isDecade] = /^(1[1-9]|20)(\d\d)('?s)?$/.exec(word) ?? []
  if (isDecade && year[1] === '0')
    return year === '00' ? `${century} hundreds` : `${century} ${decades[Number(year[0])]}`
  // "Two thousand five"
  if (century && !isDecade && !(century === '20' && year < '10')) {
    if (year === '00') return `${century} hundred`
    return year < '10' ? `${century} oh ${year[1]}` : `${century} ${year}`
  }
  const [, hour, minute] = /^(\d\d?):(\d\d)$/.exec(word) ?? []
  if (minute === '00') return /^[ap]\.?m/i.test(next) ? hour : `${hour} o'clock`
  if (minute) return `${hour} ${minute < '10' ? `oh ${minute[1]}` : minute}`
  return word
    .replace(/^'?(\d)0s$/, (_, decade) => decades[Number(decade)])
    .replace(/^(\d{1,4})[-–](\d{1,4})$/, '$1 to $2')
    .replace(/^#/, 'number ')
    .replace(/[—–]/g, ', ')
}
