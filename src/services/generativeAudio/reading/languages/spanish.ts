import { feminine, type Language, listNouns, noun } from './Language'
import { readDottedTime, readMarkedOrdinal, readRomanOrdinal } from './numerals'

export const spanish: Language = {
  shortForms: {
    '24/7': '24 7',
    'sr.': 'señor',
    'sra.': 'señora',
    'sres.': 'señores',
    'srta.': 'señorita',
    'D.': 'don',
    'd.ª': 'doña',
    'dña.': 'doña',
    'dr.': 'doctor',
    'dra.': 'doctora',
    'prof.': 'profesor',
    'ud.': 'usted',
    'uds.': 'ustedes',
    'ee.uu.': 'estados unidos',
    'ee.': 'estados',
    'uu.': 'unidos',
    'p.': 'por',
    'la p.': 'página',
    'ver p.': 'página',
    'véase p.': 'página',
    'p.ej.': 'por ejemplo',
    'ej.': 'ejemplo',
    'a.C.': 'antes de Cristo',
    'd.C.': 'después de Cristo',
    'aprox.': 'aproximadamente',
    'núm.': 'número',
    nº: 'número',
    'n.º': 'número',
    'n°': 'número',
    'pág.': 'página',
    'págs.': 'páginas',
    'etc.': 'etcétera',
    'tel.': 'teléfono',
    'art.': 'artículo',
    'cap.': 'capítulo',
    // Also a captain
    'Cap.': 'cap',
    'fig.': 'figura',
    'vol.': 'volumen',
    'del s.': 'siglo',
    'el s.': 'siglo',
    'al s.': 'siglo',
    'los ss.': 'siglos',
    'av.': 'avenida',
    'avda.': 'avenida',
    'pza.': 'plaza',
    'C/': 'calle',
    'sto.': 'santo',
    'sta.': 'santa',
    'gral.': 'general',
    'y/o': 'y o',
  },
  // "300 a. C.", also where a client cuts the text at each full stop
  spellOut: text =>
    text
      .replace(/(?<=[\dVX]I* |\bI+ )([ad])\.(?= C\b|$)/g, (_, letter) => eras[letter])
      .replace(/(?<=\u00A0de )C\b|^C(?=\.[,;:!?]?( \p{Ll}|$))/gu, 'Cristo'),
  beforeNumbers: { '#': 'número', 'p.': 'página' },
  units: {
    km: noun('kilómetro', 'kilómetros'),
    m: noun('metro', 'metros'),
    cm: noun('centímetro', 'centímetros'),
    mm: noun('milímetro', 'milímetros'),
    'm²': noun('metro cuadrado', 'metros cuadrados'),
    'km²': noun('kilómetro cuadrado', 'kilómetros cuadrados'),
    'm³': noun('metro cúbico', 'metros cúbicos'),
    kg: noun('kilo', 'kilos'),
    g: noun('gramo', 'gramos'),
    gr: noun('gramo', 'gramos'),
    mg: noun('miligramo', 'miligramos'),
    μg: noun('microgramo', 'microgramos'),
    'km/h': noun('kilómetro por hora', 'kilómetros por hora'),
    l: noun('litro', 'litros'),
    L: noun('litro', 'litros'),
    ml: noun('mililitro', 'mililitros'),
    mL: noun('mililitro', 'mililitros'),
    cl: noun('centilitro', 'centilitros'),
    'cda.': feminine('cucharada'),
    'cdas.': feminine('cucharadas'),
    'cdta.': feminine('cucharadita'),
    'cdtas.': feminine('cucharaditas'),
    h: feminine('hora', 'horas'),
    // "A la 1 a. m."
    'a.': feminine('a.'),
    'p.': feminine('p.'),
    min: noun('minuto', 'minutos'),
    s: noun('segundo', 'segundos'),
    GB: noun('gigabyte', 'gigabytes'),
    MB: noun('megabyte', 'megabytes'),
    GHz: noun('gigahercio', 'gigahercios'),
    kHz: noun('kilohercio', 'kilohercios'),
    ...listNouns(feminine, 'hora horas semana vez persona'),
    ...listNouns(
      noun,
      'día días mes año años minuto minutos segundo metro kilo litro euro euros dólar dólares millón',
    ),
  },
  groupingMark: '',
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
    readShortOrdinal(word) ??
    readMarkedOrdinal(word, before, behind) ??
    readDottedTime(word, before) ??
    readRomanOrdinal(word, before, behind, rulers),
}

/** "1.er piso" */
const readShortOrdinal = (word: string) =>
  /^1\.?er$/.test(word) ? 'primer' : /^3\.?er$/.test(word) ? 'tercer' : undefined

/** As one word each */
const eras: Readonly<Record<string, string>> = { a: 'antes\u00A0de', d: 'después\u00A0de' }

const rulers = {
  kings:
    /^(Alfonso|Benedicto|Carlos|Enrique|Eduardo|Felipe|Fernando|Jorge|Juan|Luis|Napoleón|Pablo|Pedro|Pío)$/,
  queens: /^(Catalina|Isabel|Margarita|María)$/,
}
