import { french as frenchShortForms } from '../../../../protocols/shortForms/french'
import { feminine, noun } from '../../../../protocols/shortForms/ShortForms'
import { type Language, listNouns } from './Language'
import { readRoman } from './numerals'

export const french: Language = {
  forms: frenchShortForms,
  units: {
    ...frenchShortForms.units,
    ...listNouns(
      feminine,
      'heure heures minute minutes seconde secondes semaine année fois personne cuillère cuillères',
    ),
  },
  currencies: {
    $: { whole: noun('dollars'), hundredth: noun('cents') },
    '£': { whole: feminine('livres'), hundredth: noun('pence') },
    '€': { whole: noun('euros'), hundredth: noun('centimes') },
  },
  thousands: ['k', 'mille'],
  millions: {
    m: noun('millions'),
    ...listNouns(noun, 'million millions milliard milliards'),
    md: noun('milliards'),
    mds: noun('milliards'),
    b: noun('milliards'),
    bn: noun('milliards'),
  },
  ofMillions: currency => (currency.startsWith('e') ? `d'${currency}` : `de ${currency}`),
  feminine: { 1: 'une', 9: 'neuf', 21: 'vingt et une' },
  fractions: {
    '1/2': 'demi',
    '1/3': 'un tiers',
    '2/3': 'deux tiers',
    '1/4': 'un quart',
    '3/4': 'trois quarts',
    '1/5': 'un cinquième',
    '1/8': 'un huitième',
    '3/8': 'trois huitièmes',
    '5/8': 'cinq huitièmes',
    '7/8': 'sept huitièmes',
  },
  signs: { '=': 'égale', '<': 'inférieur à', '>': 'supérieur à' },
  powers: {},
  minus: 'moins',
  to: 'à',
  per: 'par',
  and: 'et',
  sumJoiner: 'et',
  months: 'janvier février mars avril mai juin juillet août septembre octobre novembre décembre',
  weekdays: 'lundi mardi mercredi jeudi vendredi samedi dimanche',
  sayDate: (day, month, year) => `${day === 1 ? 'premier' : day} ${month} ${year}`,
  dot: 'point',
  // "1 c. à soupe", but "12 c, rue de Paris"
  spellOut: text => text.replace(/(?<=[\d½¼¾] )c\.?(?= à (soupe|café))/g, 'cuil'),
  readWord: (word, [previous = '']) => {
    // A telephone number
    if (/^0\d(\.\d\d){4}$/.test(word)) return word.replaceAll('.', ' ')
    const said = respell(readOrdinal(word) ?? readNumeral(word, previous) ?? word)
    return said === word ? undefined : said
  },
}

const rulers = /^(Charles|Georges?|Gustave|Henri|Jean|Léon|Louis|Mohammed|Paul|Philippe|Pie)$/

/** "Louis XIV" and "Charles X", but not "Malcolm X". */
const readNumeral = (word: string, previous: string) =>
  word.length > 1 || rulers.test(previous) ? readRoman(word)?.toString() : undefined

/** "2e", "1re", "XIXe" and "Ier" */
function readOrdinal(word: string): string | undefined {
  if (/^(1|I)(er?|ᵉ)s?$/.test(word)) return 'premier'
  if (/^(1[èe]?|I)res?$/.test(word)) return 'première'
  if (/^2nde?s?$/.test(word)) return word.includes('e') ? 'seconde' : 'second'
  const [, digits] = /^(\d+|[IVX]+)(?:i?[èe]m)?[eᵉ]s?$/.exec(word) ?? []
  const number = digits && (Number(digits) || readRoman(digits))
  return number ? sayOrdinal(number) : undefined
}

/** The stems of 1 to 20, and of the round numbers above. */
const stems: Readonly<Record<number, string>> = {
  ...[
    '',
    ...'un deux trois quatr cinqu six sept huit neuv dix onz douz treiz quatorz quinz seiz'.split(' '),
    ...'dix-sept dix-huit dix-neuv vingt'.split(' '),
  ],
  30: 'trent',
  40: 'quarant',
  50: 'cinquant',
  60: 'soixant',
  80: 'quatre-vingt',
  100: 'cent',
  1000: 'mill',
}

function sayOrdinal(number: number): string {
  if (stems[number]) return `${stems[number]}ième`
  const round = [1000, 100].find(round => number % round === 0)
  if (round) return `${number / round} ${sayOrdinal(round)}`
  if (number > 100) return `${number - (number % 100)} ${sayOrdinal(number % 100)}`
  // From sixty on it counts in twenties: "soixante et onzième".
  const rest = number % (number < 60 ? 10 : 20)
  return `${number - rest} ${number % 10 === 1 && number < 80 ? 'et ' : ''}${sayOrdinal(rest)}`
}

/** eSpeak NG would say "trencième", and "dineuvième". */
const respell = (word: string) =>
  word.replace(/(huit|[ae]nt)(ièmes?)$/, '$1t$2').replace('dix-neuvième', 'diz-neuvième')
