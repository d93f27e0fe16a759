import { feminine, noun } from '../../../../protocols/shortForms/ShortForms'
import { spanish as spanishShortForms } from '../../../../protocols/shortForms/spanish'
import { isTuesday } from '../readSpan'
import { type Language, listNouns } from './Language'
import { readDottedTime, readMarkedOrdinal, readRomanOrdinal } from './numerals'

export const spanish: Language = {
  forms: spanishShortForms,
  feminineArticles: /^(la|una)$/i,
  // "Los 90s" are no seconds.
  readShortForm: (form, [previous = ''], next) => {
    if (isTuesday(form, previous, next)) return 'martes'
    return /^[1-9]0s\.?$/.test(form) && /^(los|años)$/i.test(previous) ? form.slice(0, 2) : undefined
  },
  units: {
    ...spanishShortForms.units,
    ...listNouns(feminine, 'hora horas semana vez persona'),
    ...listNouns(
      noun,
      'día días mes año años minuto minutos segundo metro kilo litro euro euros dólar dólares millón',
    ),
  },
  currencies: {
    $: { whole: noun('dólar', 'dólares'), hundredth: noun('centavo', 'centavos') },
    '£': { whole: feminine('libra', 'libras'), hundredth: noun('penique', 'peniques') },
    '€': { whole: noun('euro', 'euros'), hundredth: noun('céntimo', 'céntimos') },
  },
  thousands: ['k', 'mil'],
  millions: {
    m: noun('millón', 'millones'),
    mm: noun('millón', 'millones'),
    millón: noun('millón'),
    millones: noun('millones'),
    b: noun('mil millones'),
    bn: noun('mil millones'),
    billones: noun('billones'),
  },
  ofMillions: currency => `de ${currency}`,
  masculine: { 1: 'un', 21: 'veintiún' },
  feminine: { 1: 'una', 21: 'veintiuna' },
  fractions: {
    '1/2': 'medio',
    '1/3': 'un tercio',
    '2/3': 'dos tercios',
    '1/4': 'un cuarto',
    '3/4': 'tres cuartos',
    '1/5': 'un quinto',
    '1/8': 'un octavo',
    '3/8': 'tres octavos',
    '5/8': 'cinco octavos',
    '7/8': 'siete octavos',
  },
  signs: { '&': 'y', '<': 'menor que', '>': 'mayor que', '×': 'por', '±': 'más menos' },
  powers: { '²': ' al cuadrado', '³': ' al cubo' },
  minus: 'menos',
  to: 'a',
  per: 'por',
  and: 'y',
  sumJoiner: 'con',
  timeJoiner: 'y',
  months: 'enero febrero marzo abril mayo junio julio agosto septiembre octubre noviembre diciembre',
  weekdays: 'lunes martes miércoles jueves viernes sábado domingo',
  sayDate: (day, month, year) => `${day} de ${month} de ${year}`,
  dot: 'punto',
  readWord: (word, before, behind) =>
    readHour(word, before, behind) ??
    readShortOrdinal(word) ??
    readMarkedOrdinal(word, before, behind) ??
    readDottedTime(word, before) ??
    readRomanOrdinal(word, before, behind, rulers),
}

/** "A la 1 p. m." */
const readHour = (
  word: string,
  [previous = '', earlier = '']: readonly string[],
  [next = '']: readonly string[],
) =>
  word === '1' && /^la$/i.test(previous) && (/^[ap](\.?m)?$/i.test(next) || /^a$/i.test(earlier))
    ? 'una'
    : undefined

/** "1.er piso" */
const readShortOrdinal = (word: string) =>
  /^1\.?er$/.test(word) ? 'primer' : /^3\.?er$/.test(word) ? 'tercer' : undefined

const rulers = {
  kings:
    /^(Alfonso|Benedicto|Carlos|Enrique|Eduardo|Felipe|Fernando|Jorge|Juan|Luis|Napoleón|Pablo|Pedro|Pío)$/,
  queens: /^(Catalina|Isabel|Margarita|María)$/,
}
