import type { ServiceProvider, ServiceVoice } from '../../protocols/generativeAudio'

export interface Voice {
  readonly synthesizer: 'flite' | 'espeak'
  /** By which its synthesiser knows it. */
  readonly key: string
  readonly name: string
  readonly gender: 'female' | 'male'
  readonly locale: string
  readonly accent?: string
}

const eSpeakLanguages = [
  { key: 'es', locale: 'es-ES', name: 'Spanish' },
  { key: 'es-419', locale: 'es-MX', name: 'Latin American Spanish', accent: 'latin-american' },
  { key: 'de', locale: 'de-DE', name: 'German' },
  { key: 'fr', locale: 'fr-FR', name: 'French' },
  { key: 'it', locale: 'it-IT', name: 'Italian' },
  { key: 'pt-br', locale: 'pt-BR', name: 'Portuguese', accent: 'brazilian' },
  { key: 'nl', locale: 'nl-NL', name: 'Dutch' },
]

/** The first of each language is its featured one. Projects store the ids, which are made of synthesiser and key. */
const voices: readonly Voice[] = [
  {
    synthesizer: 'flite',
    key: 'rms',
    name: 'Flite rms',
    gender: 'male',
    locale: 'en-US',
    accent: 'american',
  },
  {
    synthesizer: 'flite',
    key: 'slt',
    name: 'Flite slt',
    gender: 'female',
    locale: 'en-US',
    accent: 'american',
  },
  {
    synthesizer: 'flite',
    key: 'awb',
    name: 'Flite awb',
    gender: 'male',
    locale: 'en-GB',
    accent: 'scottish',
  },
  ...eSpeakLanguages.flatMap(({ key, name, ...language }): Voice[] => [
    { ...language, synthesizer: 'espeak', key, name: `eSpeak ${name}`, gender: 'male' },
    { ...language, synthesizer: 'espeak', key: `${key}+f3`, name: `eSpeak ${name} f3`, gender: 'female' },
  ]),
]

const descriptions = {
  flite: 'A synthetic voice, made on this computer.',
  espeak: 'A robotic voice, made on this computer.',
}

const languageOf = (code: string) => code.split('-')[0].toLowerCase()
const findFeatured = (code: string) => voices.find(({ locale }) => languageOf(locale) === languageOf(code))

/** Each provider has ids of its own: a menu that holds both lists tells its entries apart by them. */
export const idOf = (provider: ServiceProvider, { synthesizer, key }: Pick<Voice, 'synthesizer' | 'key'>) =>
  `${provider}-${synthesizer}-${key.replace('+', '-')}`.toLowerCase()

export const listVoices = (provider: ServiceProvider): ServiceVoice[] =>
  voices.map(voice => ({
    voiceId: idOf(provider, voice),
    name: voice.name,
    description: descriptions[voice.synthesizer],
    category: 'premade',
    // They read out plainly and can't act. Nobody knows their age.
    labels: { gender: voice.gender, useCase: 'informative_educational' },
    supportedLanguages: [{ language: voice.locale, accent: voice.accent }],
    featuredLanguages: findFeatured(voice.locale) === voice ? [languageOf(voice.locale)] : [],
    ...(provider === 'microsoft' && { styles: [] }),
  }))

/**
 * Each voice knows the rules of one language. For another it is replaced by one of that language and of its gender; an
 * id from elsewhere, such as an old project's, by the featured one.
 */
export function chooseVoice(provider: ServiceProvider, id: string, languageCode: string): Voice | undefined {
  const listed = voices.find(voice => idOf(provider, voice) === id)
  // Some old configurations have no language, but an id such as "de-DE-…".
  const language = languageCode || listed?.locale || (/^[a-z]{2}(?=-[A-Z]{2}-)/.exec(id)?.[0] ?? 'en')
  const candidates = voices.filter(({ locale }) => languageOf(locale) === languageOf(language))
  if (listed && candidates.includes(listed)) return listed
  return candidates.find(({ gender }) => gender === listed?.gender) ?? candidates[0] ?? listed
}
