import { err, ok, type Result } from 'neverthrow'
import { create } from 'zustand'
import { whenSignedOut } from '../../foundation/cloud/signIn/useSigninStore'
import type { StoredVoiceConfig, TtsProvider } from '../strategies/TtsProviderStrategy'
import { generationError, type TtsError } from '../TtsError'
import { getVoicesMetadata, type VoicesResult } from './getVoicesMetadata'
import type { CustomVoiceSummary, ProviderVoiceSummary } from './TtsVoiceSummary'

type Voices = readonly ProviderVoiceSummary[]

/** The voices of each provider that has been loaded. */
export const useProviderVoiceSummaryStore = create<{ providers: ReadonlyMap<TtsProvider, Voices> }>(() => ({
  providers: new Map(),
}))

/** A load that a change has taken out of here still answers its callers, but would undo that change if it were stored. */
const requestsInFlight = new Map<TtsProvider, Promise<VoicesResult>>()

const getProviders = () => useProviderVoiceSummaryStore.getState().providers

function replaceVoices(provider: TtsProvider, voices: Voices | undefined) {
  requestsInFlight.delete(provider)
  const providers = new Map(getProviders())
  if (voices) providers.set(provider, voices)
  else providers.delete(provider)
  useProviderVoiceSummaryStore.setState({ providers })
}

/** Callers share a load that is under way. One that fails leaves the cache as it was. */
export function ensureProviderVoicesAreCached(
  provider: TtsProvider,
  forceRefresh = false,
): Promise<VoicesResult> {
  const inFlight = requestsInFlight.get(provider)
  if (inFlight) return inFlight
  const cached = getProviders().get(provider)
  if (cached && !forceRefresh) return Promise.resolve(ok(cached))

  const request: Promise<VoicesResult> = getVoicesMetadata(provider).then(result => {
    if (requestsInFlight.get(provider) !== request) return result
    if (result.isOk()) replaceVoices(provider, result.value)
    else requestsInFlight.delete(provider)
    return result
  })
  requestsInFlight.set(provider, request)
  return request
}

export const ensureAndGetProviderVoices = ensureProviderVoicesAreCached

export function getProviderVoice(
  provider: TtsProvider,
  voiceId: string,
): Result<ProviderVoiceSummary, TtsError> {
  const voices = getProviders().get(provider)
  if (!voices) return err(generationError(`No cache exists for provider ${provider}`))
  const voice = voices.find(({ id }) => id === voiceId)
  if (voice) return ok(voice)
  return err(generationError(`No voice summary in cache for provider ${provider} and voiceId ${voiceId}`))
}

/** Does nothing before the provider's voices are cached: this one would pass for the whole list. */
export function setProviderVoice(provider: TtsProvider, voice: ProviderVoiceSummary): void {
  const voices = getProviders().get(provider)
  if (!voices) return
  const index = voices.findIndex(({ id }) => id === voice.id)
  replaceVoices(provider, index < 0 ? [...voices, voice] : voices.with(index, voice))
}

export function removeProviderVoice(provider: TtsProvider, voiceId: string): void {
  const voices = getProviders().get(provider) ?? []
  const others = voices.filter(({ id }) => id !== voiceId)
  if (others.length < voices.length) replaceVoices(provider, others)
}

export const clearProviderVoices = (provider: TtsProvider) => replaceVoices(provider, undefined)

export function clearAllProviderVoices(): void {
  requestsInFlight.clear()
  if (getProviders().size > 0) useProviderVoiceSummaryStore.setState({ providers: new Map() })
}

whenSignedOut(clearAllProviderVoices)

/** The voices of the record's provider have to be cached. */
export function toCustomVoiceSummary(record: {
  storeId: string
  label: string
  voiceId: string
  providerConfig: StoredVoiceConfig
}): Result<CustomVoiceSummary, TtsError> {
  const { storeId, label, voiceId, providerConfig } = record
  return getProviderVoice(providerConfig.provider, voiceId).map(voice => ({
    ...voice,
    kind: voice.kind === 'clone' ? 'custom-clone' : 'custom',
    label,
    storeId,
  }))
}
