/*
 * Narrows the voice list by language, accent, gender, use case, age and name, splits what is left
 * into groups, and collects the languages and accents that the menus offer. Languages are compared
 * by their base, so en-US and en-GB both count as "en". The accent menu gives lower-case values,
 * which works because the filter ignores the case of accents.
 */
import { getBaseLanguageCode, type LanguageCode, LanguageDisplayOrder } from '../../resources/languages'
import {
  type CustomVoiceSummary,
  isCustomVoiceSummary,
  type ProviderVoiceSummary,
  type TtsVoiceSummary,
} from '../lists/TtsVoiceSummary'

/** The value of a filter that lets every voice pass. There is none for languages. */
export const anyValue = 'All'

export type VoiceFilterValues = {
  /** A base language such as "en". */
  readonly language: string
  readonly accent: string
  readonly gender: string
  /** A use case. */
  readonly category?: string
  /**
   * One match is enough; an empty or missing list lets every age pass.
   */
  readonly age?: readonly string[]
}

/** Clones are among their provider's voices. */
export interface FilteredVoices {
  readonly microsoft: readonly ProviderVoiceSummary[]
  readonly elevenlabs: readonly ProviderVoiceSummary[]
  readonly custom: readonly CustomVoiceSummary[]
}

type Voices = readonly TtsVoiceSummary[]

export const getDefaultFilterValues = (language: string): VoiceFilterValues => ({
  language,
  accent: anyValue,
  gender: anyValue,
  category: anyValue,
  age: [],
})

export const getVoiceName = (voice: TtsVoiceSummary) =>
  isCustomVoiceSummary(voice) ? voice.label : voice.metadata.displayName

/** The voice's locales of one base language. */
export const getLanguageSummaries = ({ metadata }: TtsVoiceSummary, language: string) =>
  metadata.languageSummaries.filter(summary => getBaseLanguageCode(summary.language) === language)

export function filterVoices(voices: Voices, filters: VoiceFilterValues, searchText: string): FilteredVoices {
  // Blank text becomes an empty search, which every name includes. Other text keeps its outer
  // spaces: " cy" doesn't find "Cy", but would find "Old Cy".
  const search = searchText.trim() && searchText.toLowerCase()
  const passing = voices.filter(
    voice => passes(voice, filters) && getVoiceName(voice).toLowerCase().includes(search),
  )
  // A custom voice has a provider as well, so it is taken out first; otherwise it would also
  // appear in that provider's group.
  const stock = passing.filter((voice): voice is ProviderVoiceSummary => !isCustomVoiceSummary(voice))
  return {
    microsoft: stock.filter(({ provider }) => provider === 'microsoft'),
    elevenlabs: stock.filter(({ provider }) => provider === 'elevenlabs'),
    custom: passing.filter(isCustomVoiceSummary),
  }
}

function passes(voice: TtsVoiceSummary, filters: VoiceFilterValues): boolean {
  const { language, accent, gender, category = anyValue, age: ages = [] } = filters
  const { metadata } = voice
  const hasAccent = (summary: { accent?: string }) =>
    accent === anyValue || summary.accent?.toLowerCase() === accent.toLowerCase()
  // Language and accent must meet in one locale: a voice with es-MX "Latin-American" and en-US
  // "american" fails for "es" with "american". A voice without a use case or age fails as soon as
  // that filter is set.
  return (
    getLanguageSummaries(voice, language).some(hasAccent) &&
    (gender === anyValue || metadata.gender === gender) &&
    (category === anyValue || metadata.useCase === category) &&
    (ages.length === 0 || ages.some(age => age === metadata.age))
  )
}

/** Whether the list shows anything else than all voices of the project's language. */
export function isFiltering(
  filters: VoiceFilterValues,
  searchText: string,
  projectLanguage: string,
): boolean {
  // A missing category or age counts as no filter, just as it does when the voices are filtered.
  const { language, accent, gender, category = anyValue, age = [] } = filters
  const isNarrowed = [accent, gender, category].some(value => value !== anyValue) || age.length > 0
  return isNarrowed || language !== projectLanguage || searchText.trim() !== ''
}

export function getUniqueBaseLanguagesFromVoices(voices: Voices): LanguageCode[] {
  const spoken = voices.flatMap(({ metadata }) =>
    metadata.languageSummaries.flatMap(({ language }) => getBaseLanguageCode(language) ?? []),
  )
  // Languages without a known base have been dropped by now, so each one left can be looked up in
  // the display order.
  return [...new Set(spoken)].sort((a, b) => LanguageDisplayOrder[a] - LanguageDisplayOrder[b])
}

export function getUniqueAccentsForLanguage(voices: Voices, language: string): string[] {
  const summaries = voices.flatMap(voice => getLanguageSummaries(voice, language))
  // Lower case makes "British" and "british" one entry; missing and empty accents are left out.
  return [...new Set(summaries.flatMap(({ accent }) => accent?.toLowerCase() || []))].sort()
}

/** "latin-american" is shown as "Latin American". */
export const cleanAccentDisplayName = (accent: string) =>
  accent
    .split('-')
    .map(part => part.charAt(0).toUpperCase() + part.slice(1))
    .join(' ')
