import {
  defaultElevenLabsFormat,
  defaultMicrosoftFormat,
  microsoftFormats,
  parseElevenLabsFormat,
  type ServiceProvider,
  type SoundFormat,
  serviceProviders,
  type TtsSpeechRequest,
} from '../../protocols/generativeAudio'
import { Refusal } from '../frame/Refusal'
import { chooseVoice, type Voice } from './voices'

export interface SpeechOrder {
  /** The text, split at its blanks. The last word of a line keeps the line's end. */
  readonly words: readonly string[]
  readonly voice: Voice
  readonly speed: number
  readonly pitch: number
  readonly format: SoundFormat
}

const sampleRates = {
  mp3: [16_000, 22_050, 24_000, 32_000, 44_100, 48_000],
  opus: [16_000, 24_000, 48_000],
  pcm: [8000, 16_000, 22_050, 24_000, 32_000, 44_100, 48_000],
}

/** Models, styles and the other options are accepted, but these voices have nothing that they could change. */
export function readSpeechOrder(request: { [Key in keyof TtsSpeechRequest]?: unknown }): SpeechOrder {
  const provider = readProvider(request.provider)
  const { text, voiceId, languageCode } = request
  if (typeof text !== 'string' || !text) throw new Refusal(400, 'There is no text.')
  const voice = chooseVoice(provider, textOf(voiceId), textOf(languageCode))
  if (!voice) throw new Refusal(400, 'No voice speaks this language.')
  const options: Record<string, unknown> = Object(request.voiceOptions)
  return {
    words: text.replace(/\s*\n\s*/g, '\n ').match(/\S+\n?/g) ?? [],
    voice,
    speed: readFactor(options.speed, 0.5, 2),
    pitch: readFactor(options.pitch, 0.5, 1.5),
    format: readFormat(provider, options),
  }
}

export function readProvider(given: unknown): ServiceProvider {
  const provider = serviceProviders.find(name => name === given)
  if (!provider) throw new Refusal(400, 'There is no such provider.')
  return provider
}

const textOf = (value: unknown) => (typeof value === 'string' ? value : '')

/** Stored settings are sent unchecked, and a scene with an odd one should still be spoken. */
const readFactor = (value: unknown, least: number, most: number) =>
  typeof value === 'number' ? Math.max(least, Math.min(value, most)) : 1

function readFormat(provider: ServiceProvider, options: Record<string, unknown>): SoundFormat {
  const format =
    provider === 'microsoft'
      ? microsoftFormats.get(textOf(options.outputFormat) || defaultMicrosoftFormat)
      : parseElevenLabsFormat(textOf(options.output_format) || defaultElevenLabsFormat)
  const bitRate = format?.kilobitsPerSecond ?? 96
  if (format && sampleRates[format.codec].includes(format.sampleRate) && bitRate >= 32 && bitRate <= 256) {
    return format
  }
  throw new Refusal(400, 'This output format is not supported.')
}
