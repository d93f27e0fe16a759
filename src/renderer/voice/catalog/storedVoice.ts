// From the configuration that a scene was spoken with back to an entry of the voice list.

import { Result } from 'neverthrow'
import type { SectionGeometry } from '../../model/transcript/lines/SectionGeometry'
import { getBaseLanguageCode } from '../../resources/languages'
import type { CustomVoiceRecord } from '../customVoices/CustomVoiceEditor'
import { toCustomVoiceSummary } from '../lists/providerVoiceCache'
import { getSimilarVoiceForTargetLanguage } from '../lists/suggestVoiceForLanguage'
import type { CustomVoiceSummary, TtsVoiceSummary } from '../lists/TtsVoiceSummary'
import { defaultTtsOutputFormat, getOutputFormatForTtsProvider } from '../strategies/outputQualities'
import {
  convertStoredToRuntimeConfig,
  isElevenLabsParams,
  isMicrosoftParams,
  parseConfig,
} from '../strategies/strategySelection'
import type { StoredVoiceConfig } from '../strategies/TtsProviderStrategy'
import { areOptionsEqual, type VoiceOptions } from '../strategies/voiceOptions'
import { getLanguageSummaries } from './filterVoices'

export interface StoredVoiceMatch {
  voice: TtsVoiceSummary
  options: VoiceOptions
}

type Scene = Pick<SectionGeometry, 'section'> | undefined

export const findVoiceById = <Voice extends TtsVoiceSummary>(voiceId: string, voices: readonly Voice[]) =>
  voices.find(({ id }) => id === voiceId)

/** A scene without speech of its own starts from that of a neighbour. */
export const getStoredTtsDataFromMetadata = (section: Scene, previous?: Scene, next?: Scene) =>
  [section, previous, next].map(scene => scene?.section?.ttsData?.config).find(Boolean) as
    | StoredVoiceConfig
    | undefined

/** Read as it is stored: converting drops the format. */
export const getStoredOutputFormat = (stored: StoredVoiceConfig | undefined) =>
  stored && (isMicrosoftParams(stored) || isElevenLabsParams(stored))
    ? getOutputFormatForTtsProvider(stored)
    : defaultTtsOutputFormat

const parseStored = (stored: StoredVoiceConfig) => parseConfig(convertStoredToRuntimeConfig(stored))

/** A custom voice with these very options goes before the voice that it is made from. Never throws. */
export function processStoredVoiceData(
  stored: StoredVoiceConfig,
  stockVoices: readonly TtsVoiceSummary[],
  records: readonly CustomVoiceRecord[],
): StoredVoiceMatch | undefined {
  try {
    const { voiceId, language, settings: options } = parseStored(stored)
    const record = records.find(
      ({ voiceId: baseId, providerConfig }) =>
        baseId === voiceId &&
        providerConfig.provider === stored.provider &&
        areOptionsEqual(parseStored(providerConfig).settings, options),
    )
    const voice = record ? summarizeCustomVoice(record) : findStockVoice(voiceId, language, stockVoices)
    return voice && { voice, options }
  } catch (error) {
    console.error('Error processing stored TTS data:', error)
    return undefined
  }
}

function findStockVoice(voiceId: string | undefined, language: string, voices: readonly TtsVoiceSummary[]) {
  const voice = voiceId ? findVoiceById(voiceId, voices) : undefined
  if (!voiceId) console.warn('No voice ID found in stored config')
  else if (!voice) console.warn('Stored voice not found in available voices:', voiceId)
  if (!voice || getLanguageSummaries(voice, getBaseLanguageCode(language) ?? language).length > 0)
    return voice
  // Its script was written in another language since, for which the service has taken a similar voice.
  const colleagues = voices.filter(({ provider }) => provider === voice.provider)
  return getSimilarVoiceForTargetLanguage(colleagues, language, voice).unwrapOr(voice)
}

/** None for one that can't speak: its voice is no longer offered, or its model is unknown. */
export function summarizeCustomVoice(record: CustomVoiceRecord): CustomVoiceSummary | undefined {
  const summary = Result.fromThrowable(parseStored)(record.providerConfig).andThen(() =>
    toCustomVoiceSummary(record),
  )
  if (summary.isErr()) console.warn('Failed to get summary for custom voice:', record, summary.error)
  return summary.unwrapOr(undefined)
}
