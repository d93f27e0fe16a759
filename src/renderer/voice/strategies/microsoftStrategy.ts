import { defaultMicrosoftFormat, microsoftFormats } from '../../../protocols/generativeAudio'
import { defaultTtsStyle } from '../../foundation/constants'
import { palette } from '../../resources/palette'
import { strings } from '../../resources/strings'
import { processResponseStream } from '../speech/processResponseStream'
import { buildConfigForProvider, parseParams, restoreParams, withSettings } from './providerConfigs'
import type { TtsOutputProperties, TtsProviderConfig, TtsProviderStrategy } from './TtsProviderStrategy'
import { toSliderColors, type VoiceOptionsSchema } from './voiceOptions'

const labels = strings.generateAudio.generateAudioEditLabels
const colors = palette.createPanel.generateAudioVoiceOptionsEditor

/** Filled as the list of voices is loaded. */
const voiceIdToStylesCache = new Map<string, readonly string[]>()

export const setStylesForVoice = (voiceId: string, styles: readonly string[]) =>
  void voiceIdToStylesCache.set(voiceId, styles)

export const getStylesForVoice = (voiceId: string) => voiceIdToStylesCache.get(voiceId) ?? []

export function getOutputPropertiesForFormat(name: string): TtsOutputProperties {
  const { codec, sampleRate } = microsoftFormats.get(name) ?? microsoftFormats.get(defaultMicrosoftFormat)!
  return { audioCodec: codec, sampleRate }
}

const getFormat = ({ params }: TtsProviderConfig) =>
  String(params.settings.outputFormat ?? defaultMicrosoftFormat)

function buildOptionsSchema(voice?: { id: string }): VoiceOptionsSchema {
  const styles = voice ? getStylesForVoice(voice.id) : []
  const factor = { type: 'numeric', min: 0.5, precision: 2, default: 1 } as const
  return {
    style: { label: labels.style, type: 'select', options: styles, default: styles[0] ?? defaultTtsStyle },
    speed: { label: labels.speed, ...factor, max: 2, ...toSliderColors(colors.numericSliderBlue) },
    pitch: { label: labels.pitch, ...factor, max: 1.5, ...toSliderColors(colors.numericSliderGreen) },
  }
}

export const microsoftStrategy: TtsProviderStrategy = {
  provider: 'microsoft',
  analyticsProviderName: 'azure cognitive',

  buildRequest(text, config) {
    const { voiceId, language, settings } = config.params
    const { pitch, style, speed } = settings
    const voiceOptions = { pitch, style, speed, outputFormat: getFormat(config) }
    return { provider: 'microsoft', text, voiceId, languageCode: language, voiceOptions }
  },

  getOutputProperties: config => getOutputPropertiesForFormat(getFormat(config)),
  processResponseStream,
  buildOptionsSchema,

  buildConfig: (voice, language, options) =>
    buildConfigForProvider(voice, language, options, buildOptionsSchema(), { provider: 'microsoft' }),

  applyGenerationSettings: (config, { outputFormat }) =>
    withSettings(config, outputFormat && { outputFormat: outputFormat.microsoft }),

  parseConfig(config) {
    if (config.provider !== 'microsoft') throw new Error('Invalid provider for Microsoft strategy parsing.')
    return parseParams(config, buildOptionsSchema())
  },

  fromStoredConfig(stored) {
    if (stored.provider !== 'microsoft') throw new Error('Invalid provider for Microsoft config conversion.')
    return { provider: 'microsoft', params: restoreParams(stored, buildOptionsSchema()) }
  },
}
