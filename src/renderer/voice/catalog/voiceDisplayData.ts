// What an entry of the voice list says about its voice, when it is listed under a base language.
import { defaultSpeechLocaleByLanguage, type LanguageCode } from '../../resources/languages'
import { strings } from '../../resources/strings'
import { isCustomVoiceSummary, type TtsVoiceSummary } from '../lists/TtsVoiceSummary'
import { getLanguageSummaries, getVoiceName } from './filterVoices'

export interface VoiceDisplayData {
  /** Tells it from every other entry, also from the custom voices that are made of it. */
  previewId: string
  name: string
  description: string
  ariaLabel: string
  ariaDescription: string
}

const texts = strings.generateAudio.voiceItem
const getLocales = ({ metadata }: TtsVoiceSummary) =>
  metadata.languageSummaries.map(({ language }) => language)

export const getLocaleCode = (voice: TtsVoiceSummary, language: string): string =>
  getLanguageSummaries(voice, language)[0]?.language ??
  defaultSpeechLocaleByLanguage[language as LanguageCode]

export const descriptionForMetadata = (voice: TtsVoiceSummary, language: string) =>
  texts.metadataDescription(getLocaleCode(voice, language), voice)

export const descriptionForAccessibility = (voice: TtsVoiceSummary, language: string) =>
  texts.accessibility.description(getLocaleCode(voice, language), voice, getLocales(voice))

/** Empty for a voice of one language. */
export const describeLanguages = (voice: TtsVoiceSummary) => texts.languagesDescription(getLocales(voice))

export const isFeaturedVoice = ({ kind, metadata }: TtsVoiceSummary, language: string) =>
  kind === 'stock' && metadata.featuredLanguages.has(language)

/** What a voice says when it is previewed. */
export const getPreviewText = (language: string) =>
  strings.textToSpeechPreviews[language] ?? strings.textToSpeechPreviews.en

export const getEntryId = (voice: TtsVoiceSummary) => (isCustomVoiceSummary(voice) ? voice.storeId : voice.id)

export const getVoiceDisplayData = (voice: TtsVoiceSummary, language: string): VoiceDisplayData => ({
  previewId: getEntryId(voice),
  name: getVoiceName(voice),
  description: descriptionForMetadata(voice, language),
  ariaLabel: getVoiceName(voice),
  ariaDescription: descriptionForAccessibility(voice, language),
})
