/*
 * Loads the user's voice clones into React state and reports how the load went. The load runs on
 * mount and again whenever the enabled flag, the online state or the simulated failure changes,
 * because each gives `refreshVoiceClones` a new identity and the effect depends on it. Callers can
 * also refresh by hand or edit the list locally between loads. A finished load replaces the whole
 * list.
 */
import { err } from 'neverthrow'
import { useCallback, useEffect, useRef, useState } from 'react'
import { useSigninStore } from '../../../foundation/cloud/signIn/useSigninStore'
import { strings } from '../../../resources/strings'
import { useFeatureSwitchStore } from '../../../stores/useFeatureSwitchStore'
import { useSettingsStore } from '../../../stores/useSettingsStore'
import {
  DEFAULT_TTS_CLONE_PROVIDER as provider,
  type VoiceCloneRecord,
} from '../../../voice/clones/VoiceCloneService'
import { getClones } from '../../../voice/clones/voiceClones'
import type { TtsError } from '../../../voice/TtsError'

const unavailable = (message: string): TtsError => ({ type: 'ServiceUnavailable', message })

/**
 * Kept outside the hook so that the selector below returns the same object on every call.
 */
const debugCreating = {
  createId: 'debug-completing',
  name: 'Debug Completing',
  status: 'creating',
  provider,
} as const
const debugFailed = { createId: 'debug-failure', name: 'Debug Failure', status: 'failed', provider } as const

/** The user's clones as the service lists them. Nothing asks again by itself while a clone is being made. */
export function useCachedVoiceClones(isEnabled: boolean) {
  const isOnline = useSigninStore(state => state.isOnline && state.isSignedIn)
  const isDebugging = useFeatureSwitchStore(switches => switches.enableDebugMode)
  const simulatesFailure = useSettingsStore(settings => settings.debugVoiceCloneLoadFailure) && isDebugging
  const debugEntry = useSettingsStore(settings => {
    if (settings.debugVoiceCloneForceCreatingStatus) return debugCreating
    return settings.debugVoiceCloneForceRejectedStatus ? debugFailed : null
  })
  const [clones, setVoiceClones] = useState<VoiceCloneRecord[]>([])
  const [voiceClonesLoadState, setLoadState] = useState<'idle' | 'loading' | 'loaded'>('idle')
  const [voiceClonesLoadError, setLoadError] = useState<TtsError | null>(null)
  const latestLoad = useRef(0)

  const refreshVoiceClones = useCallback(async () => {
    // Numbers each call, also one that ends in the idle branch, so a reply still under way for an
    // earlier call is dropped at the check after the await.
    const load = ++latestLoad.current
    if (!isEnabled || !isOnline) {
      setVoiceClones([])
      setLoadState('idle')
      // A disabled feature is no error; only an enabled one without connection or sign-in gets the
      // offline message.
      return setLoadError(isEnabled ? unavailable(strings.errorMessage.offline) : null)
    }
    setLoadState('loading')
    setLoadError(null)
    const result = simulatesFailure
      ? err(unavailable(strings.generateAudio.errors.cloneLoadFailure))
      : await getClones()
    if (load !== latestLoad.current) return
    // A failed load also ends as `loaded`, with an empty list and the error set.
    setVoiceClones(result.unwrapOr([]))
    setLoadError(result.isErr() ? result.error : null)
    setLoadState('loaded')
  }, [isEnabled, isOnline, simulatesFailure])
  useEffect(() => void refreshVoiceClones(), [refreshVoiceClones])

  return {
    voiceClones: debugEntry ? [...clones, debugEntry] : clones,
    voiceClonesLoadState,
    voiceClonesLoadError,
    setVoiceClones,
    removeVoiceClone: (createId: string) =>
      setVoiceClones(clones => clones.filter(clone => clone.createId !== createId)),
    refreshVoiceClones,
  }
}
