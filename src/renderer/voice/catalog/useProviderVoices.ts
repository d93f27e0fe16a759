import { useEffect, useState } from 'react'
import { useSigninStore } from '../../foundation/cloud/signIn/useSigninStore'
import { strings } from '../../resources/strings'
import { ensureAndGetProviderVoices, useProviderVoiceSummaryStore } from '../lists/providerVoiceCache'
import type { ProviderVoiceSummary } from '../lists/TtsVoiceSummary'
import type { TtsProvider } from '../strategies/TtsProviderStrategy'
import type { TtsError } from '../TtsError'

export interface ProviderVoicesState {
  /** Empty while they are loading or have failed. */
  voices: readonly ProviderVoiceSummary[]
  loading: boolean
  error?: TtsError
}

const noVoices: readonly ProviderVoiceSummary[] = []
const offlineError: TtsError = { type: 'ServiceUnavailable', message: strings.errorMessage.offline }

/** A provider's voices as the cache holds them. They are asked for whenever it has none, also after it lost them. */
export function useProviderVoices(provider: TtsProvider): ProviderVoicesState {
  const isOnline = useSigninStore(state => state.isOnline)
  const isSignedIn = useSigninStore(state => state.isSignedIn)
  const voices = useProviderVoiceSummaryStore(state => state.providers.get(provider))
  const [error, setError] = useState<TtsError>()
  const mustLoad = isOnline && isSignedIn && !voices

  useEffect(() => {
    if (!mustLoad) return
    let isWanted = true
    void loadIntoCache(provider).then(failure => isWanted && setError(failure))
    return () => {
      isWanted = false
      setError(undefined)
    }
  }, [provider, mustLoad])

  if (!isOnline) return { voices: noVoices, loading: false, error: offlineError }
  return voices ? { voices, loading: false } : { voices: noVoices, loading: !error, error }
}

async function loadIntoCache(provider: TtsProvider): Promise<TtsError | undefined> {
  // A load that was overtaken by a change of the cache succeeds without being stored.
  while (!useProviderVoiceSummaryStore.getState().providers.has(provider)) {
    const result = await ensureAndGetProviderVoices(provider)
    if (result.isErr()) return result.error
  }
  return undefined
}
