// Speech from text, the lists of voices, and voice clones. All paths ask for the user's token.
import type { FetchableModel } from './installedModels'

export const generativeAudioPaths = {
  /** POST a `TtsSpeechRequest`; the answer is one `TtsStreamRecord` per line. */
  speech: '/api/v1/tts',
  /** GET with the query `provider`; the answer is a `VoiceList`. */
  voices: '/api/v1/voices',
  /** GET lists them. POST takes a form with "recording", "version" and "name". */
  clones: '/api/v1/voice-clones',
  cloneScript: '/api/v1/voice-clones/script',
  /** GET and DELETE. */
  clone: (encodedId: string) => `/api/v1/voice-clones/${encodedId}`,
} as const

/** With a capital L, unlike in a voice's configuration. */
export const serviceProviders = ['microsoft', 'elevenLabs'] as const
export type ServiceProvider = (typeof serviceProviders)[number]

export interface TtsSpeechRequest {
  provider: ServiceProvider
  text: string
  voiceId: string
  languageCode: string
  voiceOptions: Record<string, number | boolean | string | undefined>
}

export interface TtsStreamRecord {
  /** The next piece of the sound, in the format that was asked for. */
  audio?: string
  audioFormat?: 'base_64'
  /** In seconds from the start of the whole sound. */
  alignment?: { words: string[]; wordStartTimes: number[]; wordEndTimes: number[] }
}

export const defaultElevenLabsFormat = 'mp3_44100_96'
export const defaultMicrosoftFormat = 'Audio48Khz96KBitRateMonoMp3'

export interface SoundFormat {
  codec: 'mp3' | 'opus' | 'pcm'
  sampleRate: number
  kilobitsPerSecond?: number
}

export const microsoftFormats: ReadonlyMap<string, SoundFormat> = new Map([
  ['Audio16Khz32KBitRateMonoMp3', { codec: 'mp3', sampleRate: 16_000, kilobitsPerSecond: 32 }],
  ['Audio48Khz96KBitRateMonoMp3', { codec: 'mp3', sampleRate: 48_000, kilobitsPerSecond: 96 }],
  ['Audio48Khz192KBitRateMonoMp3', { codec: 'mp3', sampleRate: 48_000, kilobitsPerSecond: 192 }],
  ['Raw44100Hz16BitMonoPcm', { codec: 'pcm', sampleRate: 44_100 }],
])

/** Such a name holds the codec, the hertz and the kilobits per second. */
export function parseElevenLabsFormat(name: string): SoundFormat | undefined {
  const [codec, sampleRate, bitRate] = name.split('_')
  if (codec !== 'mp3' && codec !== 'opus' && codec !== 'pcm') return undefined
  return {
    codec,
    sampleRate: sampleRate ? Number.parseInt(sampleRate, 10) : 44_100,
    kilobitsPerSecond: bitRate ? Number.parseInt(bitRate, 10) : undefined,
  }
}

export interface ServiceVoice {
  voiceId: string
  /** Until that is fetched, another voice stands in for it. */
  missingModel?: FetchableModel
  name: string
  description?: string
  /** "cloned" marks a voice clone. */
  category: string
  labels: { gender?: string; useCase?: string; age?: string }
  supportedLanguages: { language: string; accent?: string }[]
  featuredLanguages: string[]
  /** Of a Microsoft voice. */
  styles?: string[] | null
}

export interface VoiceList {
  voices?: ServiceVoice[]
}

export interface ServiceVoiceClone {
  createId: string
  name: string
  /** "creating", "ready" or "rejected". Any other means that the creation has failed. */
  status: string
  /** Once it is ready. */
  voice?: ServiceVoice
}

export interface VoiceCloneScript {
  /** The paragraphs to read aloud. */
  script: string[]
  /** Goes back with the recording. */
  version: number
}
