/*
 * Keeps the list of unfinished clones in step with the creation dialog and the voice cache. The
 * host object handed to the dialog exists only while `opened` is set, and its callbacks move a
 * clone between the list and the cache. An accepted or failed clone goes to the end of the list; a
 * ready one leaves it and becomes a provider voice.
 */
import { useState } from 'react'
import { useFeatureSwitchStore } from '../../../stores/useFeatureSwitchStore'
import type { VoiceCloneRecord } from '../../../voice/clones/VoiceCloneService'
import { ensureProviderVoicesAreCached, setProviderVoice } from '../../../voice/lists/providerVoiceCache'
import { toProviderTtsVoiceSummary } from '../../../voice/lists/TtsVoiceSummary'
import { deleteCloneOrExplain } from '../audio/edit/askAndDeleteVoice'
import type { CloneCreationHost } from './CloneCreation'
import { useCachedVoiceClones } from './useCachedVoiceClones'

export type CloneFlow = ReturnType<typeof useCloneFlow>

/** The audio panel's side of cloning: the clones that aren't voices yet, and whether one is being made. */
export function useCloneFlow() {
  const isEnabled = useFeatureSwitchStore(switches => switches.voiceCloning)
  const list = useCachedVoiceClones(isEnabled)
  // Undefined means that nothing is being made, while `{ failedClone: null }` means a new clone,
  // so the record has to wrap the nullable clone.
  const [opened, setOpened] = useState<{ failedClone: VoiceCloneRecord | null }>()

  // Replaces by `createId`: from A, B, C a new record for A gives B, C, A, never A twice.
  const putLast = (clone: VoiceCloneRecord) =>
    list.setVoiceClones(clones => [...clones.filter(({ createId }) => createId !== clone.createId), clone])

  async function onDone(clone: VoiceCloneRecord | null): Promise<void> {
    if (!clone) return
    const { status, voice, provider, createId } = clone
    if (status !== 'ready' || !voice) return putLast(clone)
    // The cache is awaited before the voice is put into it. An error is logged and the voice is
    // added all the same.
    const cached = await ensureProviderVoicesAreCached(provider)
    if (cached.isErr())
      console.error(
        `Failed to initialize ${provider} voice cache before adding completed clone`,
        cached.error,
      )
    list.removeVoiceClone(createId)
    setProviderVoice(provider, toProviderTtsVoiceSummary(voice, provider))
  }

  const creation: CloneCreationHost | undefined = opened && {
    failedClone: opened.failedClone,
    onCancel: () => setOpened(undefined),
    onCreateAccepted(clone) {
      putLast(clone)
      setOpened(undefined)
    },
    onDone,
    onRefreshClones: list.refreshVoiceClones,
    async onCleanupClone({ createId }) {
      // The entry leaves the list only after the deletion has succeeded, and the dialog gets the
      // same answer.
      const isDeleted = await deleteCloneOrExplain(createId)
      if (isDeleted) list.removeVoiceClone(createId)
      return isDeleted
    },
  }

  return {
    isEnabled,
    pendingClones: list.voiceClones.filter(({ status }) => status !== 'ready'),
    loadState: list.voiceClonesLoadState,
    loadError: list.voiceClonesLoadError,
    /** While a clone is being made. */
    creation,
    /** In place of a clone that has failed, or a new one. */
    startCreation: (failedClone: VoiceCloneRecord | null) => setOpened({ failedClone }),
  }
}
