import type { StoredVoiceConfig, TtsOutputFormat } from './TtsProviderStrategy'

export type TtsOutputQuality = 'low' | 'medium' | 'high' | 'ultra'

/** In the order of the menu. Entries are compared by identity. */
export const ttsOutputFormatOptions: Readonly<Record<TtsOutputQuality, TtsOutputFormat>> = {
  low: { microsoft: 'Audio16Khz32KBitRateMonoMp3', elevenlabs: 'mp3_22050_32' },
  medium: { microsoft: 'Audio48Khz96KBitRateMonoMp3', elevenlabs: 'mp3_44100_96' },
  high: { microsoft: 'Audio48Khz192KBitRateMonoMp3', elevenlabs: 'mp3_44100_192' },
  ultra: { microsoft: 'Raw44100Hz16BitMonoPcm', elevenlabs: 'pcm_44100' },
}

export const defaultTtsOutputFormat = ttsOutputFormatOptions.medium

export function getOutputFormatForTtsProvider({ provider, params }: StoredVoiceConfig): TtsOutputFormat {
  if (provider !== 'microsoft' && provider !== 'elevenlabs') throw new Error('Unhandled TTS Provider')
  const name = params?.settings?.[provider === 'microsoft' ? 'outputFormat' : 'output_format']
  return (
    Object.values(ttsOutputFormatOptions).find(entry => entry[provider] === name) ?? defaultTtsOutputFormat
  )
}
