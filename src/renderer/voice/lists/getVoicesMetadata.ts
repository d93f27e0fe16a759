import { err, ok, type Result } from 'neverthrow'
import {
  generativeAudioPaths,
  type ServiceProvider,
  type ServiceVoice,
  type VoiceList,
} from '../../../protocols/generativeAudio'
import { ResponseError } from '../../foundation/cloud/http'
import { http_service_default } from '../../foundation/cloud/httpService'
import { statusCodes } from '../../foundation/constants'
import { channelFeatures } from '../../foundation/settings/featureSwitches'
import { takeGoodParts } from '../../foundation/values/takeGoodParts'
import { DEFAULT_TTS_CLONE_PROVIDER } from '../clones/VoiceCloneService'
import { getMockReadyCloneVoices, isCloneServiceMocked } from '../clones/voiceClones'
import { getServiceUrl } from '../getServiceUrl'
import type { TtsProvider } from '../strategies/TtsProviderStrategy'
import { errorForStatus, generationError, type TtsError } from '../TtsError'
import { listableVoice, type ProviderVoiceSummary, toProviderTtsVoiceSummary } from './TtsVoiceSummary'

export type VoicesResult = Result<readonly ProviderVoiceSummary[], TtsError>

const providerQueryMap: Record<TtsProvider, ServiceProvider> = {
  microsoft: 'microsoft',
  elevenlabs: 'elevenLabs',
}

/** Asks the service every time; `providerVoiceCache.ts` remembers. */
export async function getVoicesMetadata(provider: TtsProvider): Promise<VoicesResult> {
  let list: VoiceList | null
  try {
    const url = getServiceUrl(generativeAudioPaths.voices, { provider: providerQueryMap[provider] })
    list = await http_service_default.getWithNvxAuthToken<VoiceList>(url)
  } catch (error) {
    console.error(`Failed retrieving ${provider} voices. Error: `, error)
    const status = error instanceof ResponseError ? error.status : undefined
    return err(errorForStatus(status, describeFailure(provider, status)))
  }
  const listed = takeGoodParts<ServiceVoice[]>(list?.voices, [listableVoice])
  if (!listed?.length) return err(generationError(`No ${provider} voices found`))
  const voices = [...listed, ...listClonesInMemory(provider)]
  return ok(voices.map(voice => toProviderTtsVoiceSummary(voice, provider)))
}

function describeFailure(provider: TtsProvider, status: number | undefined) {
  if (status === statusCodes.forbidden) return `Access to ${provider} TTS service is forbidden.`
  if (status !== statusCodes.unavailableLegalReasons) return `Error loading ${provider} voices`
  return `Access to ${provider} TTS service is restricted due to legal reasons.`
}

const listClonesInMemory = (provider: TtsProvider) =>
  provider === DEFAULT_TTS_CLONE_PROVIDER && channelFeatures.voiceCloning && isCloneServiceMocked()
    ? getMockReadyCloneVoices()
    : []
