/*
 * Keeps the selected voice and its editing flag in one state object, and puts a scene's stored
 * voice into it once. The operations are memoized with no dependencies, so selectVoice stays the
 * same function and can be an effect dependency without making the effect run again.
 */
import { useLayoutEffect, useMemo, useRef, useState } from 'react'
import { processStoredVoiceData } from '../../../voice/catalog/storedVoice'
import type { VoiceCatalog } from '../../../voice/catalog/useVoiceCatalog'
import type { TtsVoiceSummary } from '../../../voice/lists/TtsVoiceSummary'
import type { StoredVoiceConfig } from '../../../voice/strategies/TtsProviderStrategy'

export type VoiceSelection = ReturnType<typeof useVoiceSelectionStateHandler>

/** Which voice is selected, and whether it is being edited. */
export function useVoiceSelectionStateHandler() {
  const [state, setState] = useState<{ selectedVoiceData?: TtsVoiceSummary; isEditingVoice?: boolean }>({})
  const operations = useMemo(
    () => ({
      // The state is replaced, not merged, so selecting a voice also ends any editing.
      selectVoice: (voice: TtsVoiceSummary) => setState({ selectedVoiceData: voice }),
      startEditingVoice: (voice: TtsVoiceSummary) =>
        setState({ selectedVoiceData: voice, isEditingVoice: true }),
      stopEditingVoice: () => setState(({ selectedVoiceData }) => ({ selectedVoiceData })),
      clearSelection: () => setState({}),
    }),
    [],
  )
  return { ...state, ...operations }
}

/** Selects the voice that the scene was spoken with, once, as soon as the voices are there. */
export function useStoredTtsVoice(
  stored: StoredVoiceConfig | undefined,
  { loading, stockVoices, records }: VoiceCatalog,
  selectVoice: (voice: TtsVoiceSummary) => void,
): void {
  const isDone = useRef(false)
  useLayoutEffect(() => {
    if (isDone.current || loading || stockVoices.length === 0) return
    // Set before the lookup, so that a stored voice without a match is not tried again when the
    // lists change later, which could replace a voice selected in the meantime.
    isDone.current = true
    const match = stored && processStoredVoiceData(stored, stockVoices, records)
    if (match) selectVoice(match.voice)
  }, [stored, loading, stockVoices, records, selectVoice])
}
