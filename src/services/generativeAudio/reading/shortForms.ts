// What stands for more than it shows. All of it is read wrongly, or as a sentence's end, unless it is written out.

export type ReadLanguage = 'en' | 'es' | 'fr' | 'it' | 'pt'

type Words = Readonly<Record<string, string>>

/** In lower case, with their full stops. */
export const shortForms: Readonly<Record<ReadLanguage, Words>> = {
  en: {
    'mr.': 'mister',
    'mrs.': 'missis',
    'ms.': 'miz',
    'dr.': 'doctor',
    'prof.': 'professor',
    'st.': 'saint',
    'jr.': 'junior',
    'sr.': 'senior',
    'gov.': 'governor',
    'gen.': 'general',
    'capt.': 'captain',
    'lt.': 'lieutenant',
    'rev.': 'reverend',
    'vs.': 'versus',
    vs: 'versus',
    'etc.': 'et cetera',
    'e.g.': 'for example',
    'i.e.': 'that is',
    'approx.': 'approximately',
    'dept.': 'department',
    'inc.': 'incorporated',
    'ltd.': 'limited',
    'corp.': 'corporation',
    'jan.': 'january',
    'feb.': 'february',
    'aug.': 'august',
    'sept.': 'september',
    'oct.': 'october',
    'nov.': 'november',
    'dec.': 'december',
    'and/or': 'and or',
    'w/': 'with',
    'w/o': 'without',
  },
  es: {
    'sr.': 'señor',
    'sra.': 'señora',
    'srta.': 'señorita',
    'dr.': 'doctor',
    'dra.': 'doctora',
    'ud.': 'usted',
    'uds.': 'ustedes',
    'ee.uu.': 'estados unidos',
    'ee.': 'estados',
    'uu.': 'unidos',
    'etc.': 'etcétera',
    'y/o': 'y o',
  },
  fr: {
    'm.': 'monsieur',
    'mm.': 'messieurs',
    mme: 'madame',
    mlle: 'mademoiselle',
    dr: 'docteur',
    'dr.': 'docteur',
    'n°': 'numéro',
    'etc.': 'et cetera',
    'et/ou': 'et ou',
  },
  it: {
    'sig.': 'signor',
    'sig.ra': 'signora',
    'sig.na': 'signorina',
    'dott.': 'dottor',
    'dott.ssa': 'dottoressa',
    'prof.': 'professor',
    'ecc.': 'eccetera',
    'e/o': 'e o',
  },
  pt: {
    'sr.': 'senhor',
    'sra.': 'senhora',
    'dr.': 'doutor',
    'dra.': 'doutora',
    'prof.': 'professor',
    'etc.': 'etcétera',
    'e/ou': 'e ou',
  },
}

/** Behind a number. */
export const units: Readonly<Record<ReadLanguage, Words>> = {
  en: {
    km: 'kilometers',
    m: 'meters',
    cm: 'centimeters',
    mm: 'millimeters',
    kg: 'kilograms',
    g: 'grams',
    mg: 'milligrams',
    lb: 'pounds',
    lbs: 'pounds',
    oz: 'ounces',
    ft: 'feet',
    mi: 'miles',
    mph: 'miles per hour',
    'km/h': 'kilometers per hour',
    ml: 'milliliters',
    GB: 'gigabytes',
    MB: 'megabytes',
    kB: 'kilobytes',
    GHz: 'gigahertz',
    MHz: 'megahertz',
    kHz: 'kilohertz',
    Hz: 'hertz',
  },
  es: { km: 'kilómetros', cm: 'centímetros', mm: 'milímetros', kg: 'kilos', 'km/h': 'kilómetros por hora' },
  fr: { km: 'kilomètres', cm: 'centimètres', mm: 'millimètres', kg: 'kilos', 'km/h': 'kilomètres heure' },
  it: { km: 'chilometri', cm: 'centimetri', mm: 'millimetri', kg: 'chili', 'km/h': 'chilometri orari' },
  pt: {
    km: 'quilômetros',
    cm: 'centímetros',
    mm: 'milímetros',
    kg: 'quilos',
    'km/h': 'quilômetros por hora',
  },
}

interface Currency {
  readonly one: string
  readonly many: string
  readonly part: string
  readonly parts: string
}

const coin = (one: string, many: string, part: string, parts: string): Currency => ({
  one,
  many,
  part,
  parts,
})

export const currencies: Readonly<Record<ReadLanguage, Readonly<Record<string, Currency>>>> = {
  en: {
    $: coin('dollar', 'dollars', 'cent', 'cents'),
    '£': coin('pound', 'pounds', 'penny', 'pence'),
    '€': coin('euro', 'euros', 'cent', 'cents'),
  },
  es: {
    $: coin('dólar', 'dólares', 'centavo', 'centavos'),
    '£': coin('libra', 'libras', 'penique', 'peniques'),
    '€': coin('euro', 'euros', 'céntimo', 'céntimos'),
  },
  fr: {
    $: coin('dollar', 'dollars', 'cent', 'cents'),
    '£': coin('livre', 'livres', 'penny', 'pence'),
    '€': coin('euro', 'euros', 'centime', 'centimes'),
  },
  it: {
    $: coin('dollaro', 'dollari', 'centesimo', 'centesimi'),
    '£': coin('sterlina', 'sterline', 'penny', 'pence'),
    '€': coin('euro', 'euro', 'centesimo', 'centesimi'),
  },
  pt: {
    R$: coin('real', 'reais', 'centavo', 'centavos'),
    $: coin('dólar', 'dólares', 'centavo', 'centavos'),
    '£': coin('libra', 'libras', 'pêni', 'pence'),
    '€': coin('euro', 'euros', 'cêntimo', 'cêntimos'),
  },
}

/** Between the whole sum and its hundredths. */
export const sumJoiners: Readonly<Record<ReadLanguage, string>> = {
  en: 'and',
  es: 'con',
  fr: 'et',
  it: 'e',
  pt: 'e',
}

/** Money is named behind them: "$5 million" are five million dollars. */
export const largeNumbers: Readonly<Record<ReadLanguage, RegExp>> = {
  en: /^(hundred|thousand|million|billion|trillion)$/i,
  es: /^(mil|millón|millones|billones)$/i,
  fr: /^(mille|million|millions|milliard|milliards)$/i,
  it: /^(mila|milione|milioni|miliardo|miliardi)$/i,
  pt: /^(mil|milhão|milhões|bilhão|bilhões)$/i,
}
