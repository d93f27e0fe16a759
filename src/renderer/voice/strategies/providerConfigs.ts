// What the strategies of both providers do alike.
import type { ParsedVoiceConfig, StoredVoiceConfig, TtsProviderConfig } from './TtsProviderStrategy'
import { getDefaultsForSchema, type VoiceOptions, type VoiceOptionsSchema } from './voiceOptions'

type Params = TtsProviderConfig['params']

export const buildConfigForProvider = (
  voice: { id: string },
  language: string,
  options: VoiceOptions | undefined,
  schema: VoiceOptionsSchema,
  { provider, model }: Pick<TtsProviderConfig, 'provider' | 'model'>,
): TtsProviderConfig => ({
  provider,
  ...(model && { model }),
  params: { voiceId: voice.id, language, settings: getDefaultsForSchema(options ?? {}, schema) },
})

export function parseParams({ params }: TtsProviderConfig, schema: VoiceOptionsSchema): ParsedVoiceConfig {
  const { voiceId, settings, language } = params
  return { voiceId, settings: getDefaultsForSchema(settings ?? {}, schema), language }
}

/** A voice or language that wasn't stored stays missing. */
export const restoreParams = ({ params }: StoredVoiceConfig, schema: VoiceOptionsSchema) =>
  ({ ...params, settings: getDefaultsForSchema(params?.settings ?? {}, schema) }) as Params

export const withSettings = (
  config: TtsProviderConfig,
  settings: VoiceOptions | undefined,
  language = config.params.language,
): TtsProviderConfig => ({
  ...config,
  params: { ...config.params, language, settings: { ...config.params.settings, ...settings } },
})
