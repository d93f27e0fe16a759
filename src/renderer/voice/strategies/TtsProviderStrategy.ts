import type { SoundFormat, TtsSpeechRequest } from '../../../protocols/generativeAudio'
import type { processResponseStream } from '../speech/processResponseStream'
import type { VoiceOptions, VoiceOptionsSchema } from './voiceOptions'

export type TtsProvider = 'microsoft' | 'elevenlabs'

/** A voice with all that decides how it speaks. Never changed in place. */
export interface TtsProviderConfig {
  readonly provider: TtsProvider
  /** Only ElevenLabs has models. */
  readonly model?: string
  readonly params: {
    readonly voiceId: string
    readonly language: string
    /** The voice's options and, once generation settings are applied, the output format. */
    readonly settings: VoiceOptions
  }
}

/** As it was saved, perhaps by an older version. `convertStoredToRuntimeConfig` brings it up to date. */
export interface StoredVoiceConfig {
  readonly provider: TtsProvider
  readonly model?: string
  readonly params?: Partial<TtsProviderConfig['params']>
}

export interface ParsedVoiceConfig {
  voiceId: string
  /** Every option of the schema and nothing else, so no output format. */
  settings: VoiceOptions
  language: string
}

/** One quality, by the name that each provider has for it. */
export type TtsOutputFormat = Readonly<Record<TtsProvider, string>>

export interface GenerationSettings {
  outputFormat?: TtsOutputFormat
  language?: string
}

export interface TtsOutputProperties {
  audioCodec: SoundFormat['codec']
  sampleRate: number
}

/** All that is known of Microsoft, or of one model of ElevenLabs. `strategySelection.ts` picks one. */
export interface TtsProviderStrategy {
  readonly provider: TtsProvider
  readonly analyticsProviderName: string
  buildRequest(text: string, config: TtsProviderConfig): TtsSpeechRequest
  getOutputProperties(config: TtsProviderConfig): TtsOutputProperties
  processResponseStream: typeof processResponseStream
  buildOptionsSchema(voice?: { id: string }): VoiceOptionsSchema
  buildConfig(voice: { id: string }, language: string, options?: VoiceOptions): TtsProviderConfig
  applyGenerationSettings(
    config: TtsProviderConfig,
    generationSettings: GenerationSettings,
  ): TtsProviderConfig
  /** Throws for the other provider's. */
  parseConfig(config: TtsProviderConfig): ParsedVoiceConfig
  /** Drops the output format. Throws for the other provider's. */
  fromStoredConfig(stored: StoredVoiceConfig): TtsProviderConfig
}
