// From a voice that was chosen in the list to the configuration that speaks with it.

import type { CustomVoiceRecord } from '../customVoices/CustomVoiceEditor'
import { isCustomVoiceSummary, type TtsVoiceSummary } from '../lists/TtsVoiceSummary'
import { defaultTtsOutputFormat } from '../strategies/outputQualities'
import {
  buildConfigWithOptions,
  convertStoredToRuntimeConfig,
  createStrategyForProvider,
  createStrategyFromProviderConfig,
} from '../strategies/strategySelection'
import type { TtsOutputFormat, TtsProviderConfig } from '../strategies/TtsProviderStrategy'
import type { VoiceOptions } from '../strategies/voiceOptions'
import { getUniqueBaseLanguagesFromVoices } from './filterVoices'

interface Choices {
  records: readonly CustomVoiceRecord[]
  projectLanguage: string
  /** The language under which the voice is listed. */
  filterLanguage: string
}

export const findRecord = (voice: TtsVoiceSummary, records: readonly CustomVoiceRecord[]) =>
  isCustomVoiceSummary(voice) ? records.find(({ storeId }) => storeId === voice.storeId) : undefined

/** Asked for a language that it doesn't speak, the service would put another voice in the place of the chosen one. */
function chooseLanguage(voice: TtsVoiceSummary, wanted: string): string {
  const spoken = getUniqueBaseLanguagesFromVoices([voice])
  return spoken.find(language => language === wanted) ?? spoken[0] ?? wanted
}

/** A custom voice speaks as it was saved, any other with its default options. */
export function buildSpeechConfig(
  voice: TtsVoiceSummary,
  { records, projectLanguage, filterLanguage }: Choices,
  outputFormat: TtsOutputFormat = defaultTtsOutputFormat,
): TtsProviderConfig {
  const record = findRecord(voice, records)
  const config = record
    ? convertStoredToRuntimeConfig(record.providerConfig)
    : buildConfigWithOptions(voice, chooseLanguage(voice, projectLanguage))
  const language = record && chooseLanguage(voice, filterLanguage)
  return createStrategyFromProviderConfig(config).applyGenerationSettings(config, { outputFormat, language })
}

/** A custom voice keeps its model: the current one may lack the options that were edited. */
export function buildEditedConfig(
  voice: TtsVoiceSummary,
  options: VoiceOptions,
  { records, projectLanguage }: Omit<Choices, 'filterLanguage'>,
): TtsProviderConfig {
  const model = findRecord(voice, records)?.providerConfig.model
  return createStrategyForProvider(voice.provider, model).buildConfig(
    voice,
    chooseLanguage(voice, projectLanguage),
    options,
  )
}
