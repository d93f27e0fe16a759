import { spellYear } from '../../../../engine/alignment/pronunciation/spellYear'
import { isLettered } from '../../../../protocols/sentenceGoesOn'
import { type Language, noun } from './Language'
import { readRoman } from './numerals'

export const english: Language = {
  shortForms: {
    'mr.': 'mister',
    'mrs.': 'missis',
    'ms.': 'miz',
    'dr.': 'doctor',
    'prof.': 'professor',
    'st.': 'saint',
    'mt.': 'mount',
    'jr.': 'junior',
    'sr.': 'senior',
    'gov.': 'governor',
    'gen.': 'general',
    'capt.': 'captain',
    'lt.': 'lieutenant',
    'rev.': 'reverend',
    'ph.d.': 'P H D',
    'vs.': 'versus',
    vs: 'versus',
    'etc.': 'et cetera',
    'e.g.': 'for example',
    'i.e.': 'that is',
    'approx.': 'approximately',
    'dept.': 'department',
    'Wed.': 'wednesday',
    'Sat.': 'saturday',
    'sq.': 'square',
    'sgt.': 'sergeant',
    'Sen.': 'senator',
    'Est.': 'established',
    'tel.': 'telephone',
    'ext.': 'extension',
    'Apt.': 'apartment',
    'Ave.': 'avenue',
    'Blvd.': 'boulevard',
    'Rd.': 'road',
    'inc.': 'incorporated',
    'ltd.': 'limited',
    'corp.': 'corporation',
    'p.': 'page',
    'pp.': 'pages',
    'ch.': 'chapter',
    'vol.': 'volume',
    'mon.': 'monday',
    'tue.': 'tuesday',
    'thu.': 'thursday',
    'fri.': 'friday',
    'jan.': 'january',
    'feb.': 'february',
    'apr.': 'april',
    'aug.': 'august',
    'sept.': 'september',
    'oct.': 'october',
    'nov.': 'november',
    'dec.': 'december',
    'and/or': 'and or',
    'w/': 'with',
    'w/o': 'without',
  },
  readShortForm: (word, before, next) => {
    // "1,850 sq. ft." is cut at its first full stop.
    if (word === 'ft.' && before.length === 0) return 'feet'
    return word === 'St.' && isInStreet(before.toReversed(), next) ? 'street' : undefined
  },
  beforeNumbers: {
    '#': 'number',
    'no.': 'number',
    'fig.': 'figure',
  },
  units: {
    km: noun('kilometer', 'kilometers'),
    m: noun('meter', 'meters'),
    cm: noun('centimeter', 'centimeters'),
    mm: noun('millimeter', 'millimeters'),
    'm²': noun('square meter', 'square meters'),
    'km²': noun('square kilometer', 'square kilometers'),
    'm³': noun('cubic meter', 'cubic meters'),
    kg: noun('kilogram', 'kilograms'),
    g: noun('gram', 'grams'),
    mg: noun('milligram', 'milligrams'),
    μg: noun('microgram', 'micrograms'),
    lb: noun('pound', 'pounds'),
    lbs: noun('pound', 'pounds'),
    oz: noun('ounce', 'ounces'),
    ft: noun('foot', 'feet'),
    mi: noun('mile', 'miles'),
    mph: noun('mile per hour', 'miles per hour'),
    'km/h': noun('kilometer per hour', 'kilometers per hour'),
    L: noun('liter', 'liters'),
    ml: noun('milliliter', 'milliliters'),
    mL: noun('milliliter', 'milliliters'),
    cl: noun('centiliter', 'centiliters'),
    tsp: noun('teaspoon', 'teaspoons'),
    'tsp.': noun('teaspoon', 'teaspoons'),
    tbsp: noun('tablespoon', 'tablespoons'),
    'tbsp.': noun('tablespoon', 'tablespoons'),
    hr: noun('hour', 'hours'),
    hrs: noun('hour', 'hours'),
    min: noun('minute', 'minutes'),
    sec: noun('second', 'seconds'),
    ms: noun('millisecond', 'milliseconds'),
    TB: noun('terabyte', 'terabytes'),
    GB: noun('gigabyte', 'gigabytes'),
    MB: noun('megabyte', 'megabytes'),
    kB: noun('kilobyte', 'kilobytes'),
    KB: noun('kilobyte', 'kilobytes'),
    GHz: noun('gigahertz'),
    MHz: noun('megahertz'),
    kHz: noun('kilohertz'),
    Hz: noun('hertz'),
    W: noun('watt', 'watts'),
    kW: noun('kilowatt', 'kilowatts'),
    kWh: noun('kilowatt hour', 'kilowatt hours'),
  },
  groupingMark: ',',
  currencies: {
    $: { whole: noun('dollar', 'dollars'), hundredth: noun('cent', 'cents') },
    '£': { whole: noun('pound', 'pounds'), hundredth: noun('penny', 'pence') },
    '€': { whole: noun('euro', 'euros'), hundredth: noun('cent', 'cents') },
    '¥': { whole: noun('yen'), hundredth: noun('sen') },
    '₹': { whole: noun('rupee', 'rupees'), hundredth: noun('paisa', 'paise') },
  },
  thousands: ['k', 'thousand'],
  millions: {
    m: noun('million'),
    mn: noun('million'),
    million: noun('million'),
    b: noun('billion'),
    bn: noun('billion'),
    billion: noun('billion'),
    t: noun('trillion'),
    tn: noun('trillion'),
    trillion: noun('trillion'),
  },
  inMillions:
    /^(copies|customers|downloads|fans|followers|listeners|members|people|players|readers|students|subscribers|users|viewers|views|visitors)$/,
  ofMillions: currency => currency,
  masculine: {},
  feminine: {},
  fractions: {
    '1/2': 'one half',
    '1/3': 'one third',
    '2/3': 'two thirds',
    '1/4': 'one quarter',
    '3/4': 'three quarters',
  },
  signs: { '<': 'less than', '>': 'greater than', '~': 'about' },
  powers: { '²': '-squared', '³': '-cubed' },
  minus: 'minus',
  to: 'to',
  per: 'per',
  and: 'and',
  sumJoiner: 'and',
  timeJoiner: '',
  months: 'january february march april may june july august september october november december',
  canBeginWithMonth: true,
  sayDate: (day, month, year) => `${month} ${sayOrdinal(day)} ${readYear(year) ?? year}`,
  dot: 'dot',
  readWord: (word, before, [next = '']) =>
    readNumeral(word, before, next) ??
    readYear(word) ??
    readTime(word, before[0] ?? '', next) ??
    readLetters(word, before[0] ?? ''),
}

/** "Q&A", "AT&T" and "Vitamin A", where a plain "A" would be the article. */
function readLetters(word: string, previous: string): string | undefined {
  if (word === 'A' && isLettered(previous)) return 'eh'
  if (!/^[A-Z]{1,2}&[A-Z]{1,2}$/.test(word)) return undefined
  return word
    .replace(/[A-Z](?=[A-Z])/g, '$&.')
    .replace('&', ' and ')
    .replace(/\bA\b(?!\.)/, 'eh')
}

const rulers =
  /^(Alexander|Benedict|Catherine|Charles|Edward|Elizabeth|Francis|Frederick|George|Henry|James|John|Louis|Mary|Napoleon|Nicholas|Paul|Peter|Philip|Pius|Richard|William)$/

function sayOrdinal(number: number): string {
  const ending = (number < 4 || number > 20) && ['th', 'st', 'nd', 'rd'][number % 10]
  return `${number}${ending || 'th'}`
}

/** "On Baker St." and "5th St.", but neither "in St. Louis", "to Port St. Lucie" nor "in Russia St. Petersburg" */
function isInStreet([previous = '', earlier = '']: readonly string[], next: string): boolean {
  if (/^(\d+(st|nd|rd|th)|Main|Wall)$/.test(previous)) return true
  const isName = /^(?!(Apostle|East|Fort|Lake|Mount|North|Paris|Pope|Port|South|West)$)\p{Lu}\p{Ll}+$/u
  const isPlace = /^(\d+\p{L}?|along|at|down|near|off|on)$/iu.test(earlier)
  const isPlaceOrEnd = isPlace || (/^(and|from|in|of|the|to)$/i.test(earlier) && !/^\p{Lu}/u.test(next))
  return isPlaceOrEnd && isName.test(previous)
}

/** "Henry VIII" and "Chapter IV", but not "an IV drip". */
function readNumeral(word: string, before: readonly string[], next: string): string | undefined {
  const [previous = ''] = before
  const number = readRoman(word)
  if (!number || (word === 'I' && !isFirst(before, next))) return undefined
  if (rulers.test(previous)) {
    return `the ${sayOrdinal(number)}`
  }
  if (word.length === 1 && word !== 'I') return undefined
  const isLetters = word.length === 2 && /^(an?|the|by|via|with|his|her)$/i.test(previous)
  return isLetters ? [...word].join('.') : `${number}`
}

/**
 * Whether "I" is a number: "World War I", "Type I error" and "Elizabeth I of England", but not "the type I like" and "tell
 * Queen Elizabeth I love her".
 */
export function isFirst(
  [previous = '', earlier = '', earliest = '']: readonly string[],
  next: string,
): boolean {
  if (previous === 'War') return earlier === 'World'
  if (/^type$/i.test(previous)) return /^(errors?|diabetes)$/.test(next)
  const isTitled = /^(King|Queen|Pope|Emperor)$/.test(earlier) && (earliest === '' || next === 'I.')
  return rulers.test(previous) && (isTitled || /^(of|reigned|ruled)?$/.test(next))
}

const decades = [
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

function readYear(word: string): string | undefined {
  const [, century = '', year, isDecade] = /^(1[1-9]|20)?(\d\d)('?s)?$/.exec(word) ?? []
  if (!year || (!century && !isDecade)) return undefined
  if (isDecade) {
    if (year === '00') return century && (century === '20' ? '2 thousands' : `${century} hundreds`)
    return year[1] === '0' ? `${century} ${decades[Number(year[0]) - 1]}`.trim() : undefined
  }
  // "Two thousand five"
  return century === '20' && year < '10' ? undefined : spellYear(word, 'en')
}

function readTime(word: string, previous: string, next: string): string | undefined {
  // "A ratio of 3:1", but "John 3:5"
  if (/^\d+:\d$/.test(word)) return word.replace(':', /^\p{Lu}/u.test(previous) ? ' ' : ' to ')
  const [, hour, minute] = /^(\d\d?):(\d\d)$/.exec(word) ?? []
  if (minute === '00') return /^[ap]\.?m/i.test(next) ? hour : `${hour} o'clock`
  return minute && `${hour} ${minute < '10' ? `oh ${minute[1]}` : minute}`
}
