// The way to a strategy, and what is read or built through one. All of it throws for an unknown provider or model.
import { getElevenLabsModelForGeneration, getElevenlabsStrategy } from './elevenLabsModels'
import { microsoftStrategy } from './microsoftStrategy'
import type {
  StoredVoiceConfig,
  TtsProvider,
  TtsProviderConfig,
  TtsProviderStrategy,
} from './TtsProviderStrategy'
import { getDefaultsForSchema, type VoiceOptions } from './voiceOptions'

interface Voice {
  id: string
  provider: TtsProvider
}

export function createStrategyForProvider(provider: TtsProvider, modelId?: string): TtsProviderStrategy {
  if (provider === 'microsoft') return microsoftStrategy
  if (provider !== 'elevenlabs') throw new Error('Unsupported provider.')
  const model = modelId || getElevenLabsModelForGeneration()
  const strategy = getElevenlabsStrategy(model)
  if (!strategy) throw new Error(`Unsupported ElevenLabs model: ${model}`)
  return strategy
}

export const createStrategyFromProviderConfig = ({ provider, model }: TtsProviderConfig) =>
  createStrategyForProvider(provider, model)

export const createStrategyFromStoredVoiceConfig = ({ provider, model }: StoredVoiceConfig) =>
  createStrategyForProvider(provider, model)

/** Drops the output format: read the quality from the stored configuration itself. */
export const convertStoredToRuntimeConfig = (stored: StoredVoiceConfig) =>
  createStrategyFromStoredVoiceConfig(stored).fromStoredConfig(stored)

export const isMicrosoftParams = ({ provider }: StoredVoiceConfig) => provider === 'microsoft'
export const isElevenLabsParams = ({ provider }: StoredVoiceConfig) => provider === 'elevenlabs'

export const parseConfig = (config: TtsProviderConfig) =>
  createStrategyFromProviderConfig(config).parseConfig(config)
export const getOptionsFromConfig = (config: TtsProviderConfig) => parseConfig(config).settings
export const getVoiceIdFromConfig = (config: TtsProviderConfig) => parseConfig(config).voiceId
export const getLanguageFromConfig = (config: TtsProviderConfig) => parseConfig(config).language

/** With the voice's own first style, and for ElevenLabs the options of the current model. */
export const getVoiceOptionsWithDefaults = (voice: Voice, options: VoiceOptions = {}) =>
  getDefaultsForSchema(options, createStrategyForProvider(voice.provider).buildOptionsSchema(voice))

export const buildConfigWithOptions = (voice: Voice, language: string, options?: VoiceOptions) =>
  createStrategyForProvider(voice.provider).buildConfig(voice, language, options)
