import { defaultElevenLabsFormat, parseElevenLabsFormat } from '../../../protocols/generativeAudio'
import { processResponseStream } from '../speech/processResponseStream'
import { buildConfigForProvider, parseParams, restoreParams, withSettings } from './providerConfigs'
import type { TtsProviderConfig, TtsProviderStrategy } from './TtsProviderStrategy'
import type { VoiceOptionsSchema } from './voiceOptions'

interface Model {
  modelId: string
  buildOptionsSchema(): VoiceOptionsSchema
}

const provider = 'elevenlabs'

export const createBaseElevenlabsStrategy = ({
  modelId,
  buildOptionsSchema,
}: Model): TtsProviderStrategy => ({
  provider,
  analyticsProviderName: 'elevenlabs',

  buildRequest(text, config) {
    const { voiceId, language, settings } = config.params
    const voiceOptions = { ...settings, ttsModel: modelId, output_format: getFormat(config).name }
    return { provider: 'elevenLabs', text, voiceId, languageCode: language, voiceOptions }
  },

  getOutputProperties(config) {
    const { codec, sampleRate } = getFormat(config)
    return { audioCodec: codec, sampleRate }
  },

  processResponseStream,
  buildOptionsSchema,

  buildConfig: (voice, language, options) =>
    buildConfigForProvider(voice, language, options, buildOptionsSchema(), { provider, model: modelId }),

  applyGenerationSettings: (config, { outputFormat, language }) =>
    withSettings(config, outputFormat && { output_format: outputFormat.elevenlabs }, language || undefined),

  parseConfig(config) {
    if (config.provider !== provider) throw new Error('Invalid provider for ElevenLabs strategy parsing.')
    return parseParams(config, buildOptionsSchema())
  },

  fromStoredConfig(stored) {
    if (stored.provider !== provider) throw new Error('Invalid provider for ElevenLabs config migration.')
    return { provider, model: stored.model || modelId, params: restoreParams(stored, buildOptionsSchema()) }
  },
})

function getFormat({ params }: TtsProviderConfig) {
  const name = String(params.settings.output_format ?? defaultElevenLabsFormat)
  const format = parseElevenLabsFormat(name)
  if (!format) throw new Error(`Unsupported output format: ${name}`)
  return { name, ...format }
}
