import { feminine, type Language, listNouns, noun } from './Language'
import { readMarkedOrdinal, readRomanOrdinal } from './numerals'

export const portuguese: Language = {
  shortForms: {
    'sr.': 'senhor',
    'sra.': 'senhora',
    'srta.': 'senhorita',
    'D.': 'dom',
    'dr.': 'doutor',
    'dra.': 'doutora',
    'prof.': 'professor',
    'profa.': 'professora',
    'p.': 'por',
    'na p.': 'página',
    'ver p.': 'página',
    'p.ex.': 'por exemplo',
    'ex.': 'exemplo',
    'a.C.': 'antes de Cristo',
    'd.C.': 'depois de Cristo',
    'n.º': 'número',
    'n°': 'número',
    'pág.': 'página',
    'págs.': 'páginas',
    'etc.': 'etcétera',
    'e/ou': 'e ou',
  },
  beforeNumbers: { '#': 'número', 'p.': 'página' },
  units: {
    km: noun('quilômetro', 'quilômetros'),
    m: noun('metro', 'metros'),
    cm: noun('centímetro', 'centímetros'),
    mm: noun('milímetro', 'milímetros'),
    'm²': noun('metro quadrado', 'metros quadrados'),
    'km²': noun('quilômetro quadrado', 'quilômetros quadrados'),
    'm³': noun('metro cúbico', 'metros cúbicos'),
    kg: noun('quilo', 'quilos'),
    g: noun('grama', 'gramas'),
    mg: noun('miligrama', 'miligramas'),
    μg: noun('micrograma', 'microgramas'),
    'km/h': noun('quilômetro por hora', 'quilômetros por hora'),
    l: noun('litro', 'litros'),
    L: noun('litro', 'litros'),
    ml: noun('mililitro', 'mililitros'),
    mL: noun('mililitro', 'mililitros'),
    cl: noun('centilitro', 'centilitros'),
    h: feminine('hora', 'horas'),
    min: noun('minuto', 'minutos'),
    s: noun('segundo', 'segundos'),
    GB: noun('gigabyte', 'gigabytes'),
    MB: noun('megabyte', 'megabytes'),
    GHz: noun('gigahertz'),
    kHz: noun('quilohertz'),
    ...listNouns(feminine, 'hora horas semana semanas vez vezes pessoa pessoas'),
    ...listNouns(noun, 'dia dias'),
  },
  groupingMark: '',
  currencies: {
    R$: { whole: noun('real', 'reais'), hundredth: noun('centavo', 'centavos') },
    $: { whole: noun('dólar', 'dólares'), hundredth: noun('centavo', 'centavos') },
    '£': { whole: feminine('libra', 'libras'), hundredth: noun('pêni', 'pence') },
    '€': { whole: noun('euro', 'euros'), hundredth: noun('cêntimo', 'cêntimos') },
  },
  thousands: ['k', 'mil'],
  millions: {
    m: noun('milhão', 'milhões'),
    mi: noun('milhão', 'milhões'),
    milhão: noun('milhão'),
    milhões: noun('milhões'),
    b: noun('bilhão', 'bilhões'),
    bi: noun('bilhão', 'bilhões'),
    bilhão: noun('bilhão'),
    bilhões: noun('bilhões'),
  },
  ofMillions: currency => `de ${currency}`,
  masculine: {},
  feminine: { 1: 'uma', 2: 'duas', 21: 'vinte e uma', 22: 'vinte e duas' },
  fractions: {
    '1/2': 'meio',
    '1/3': 'um terço',
    '2/3': 'dois terços',
    '1/4': 'um quarto',
    '3/4': 'três quartos',
  },
  signs: { '<': 'menor que', '>': 'maior que', '±': 'mais ou menos' },
  powers: { '²': ' ao quadrado', '³': ' ao cubo' },
  minus: 'menos',
  to: 'a',
  per: 'por',
  and: 'e',
  sumJoiner: 'e',
  timeJoiner: 'e',
  dot: 'ponto',
  readWord: (word, before, behind) =>
    readMarkedOrdinal(word, before, behind) ??
    readRomanOrdinal(word, before, behind, rulers) ??
    respell(word),
}

/** "C." would be a hundred, and "3333-4444" a subtraction. */
function respell(word: string): string | undefined {
  if (/^[CDLM]\.?$/.test(word)) return word.toLowerCase()
  return /^\d+(-\d+)+$/.test(word) ? word.replaceAll('-', ' ') : undefined
}

const rulers = {
  kings:
    /^(Afonso|Bento|Carlos|Eduardo|Filipe|Francisco|Henrique|João|Jorge|Luís|Manuel|Napoleão|Paulo|Pedro|Pio)$/,
  queens: /^(Catarina|Elizabeth|Isabel|Maria)$/,
}
