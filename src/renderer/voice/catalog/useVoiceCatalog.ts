import { useMemo, useState } from 'react'
import { CustomVoiceEditor, ttsProviderConfigToStorableConfig } from '../customVoices/CustomVoiceEditor'
import type { TtsVoiceSummary } from '../lists/TtsVoiceSummary'
import type { TtsProviderConfig } from '../strategies/TtsProviderStrategy'
import { findRecord } from './speechConfigs'
import { summarizeCustomVoice } from './storedVoice'
import { type ProviderVoicesState, useProviderVoices } from './useProviderVoices'

export type VoiceCatalog = ReturnType<typeof useVoiceCatalog>

/** A provider whose voices failed is still there, and its part of the list says so; a restricted one is not. */
export const isAvailable = ({ loading, error }: ProviderVoicesState) =>
  !loading && error?.type !== 'TtsAccessRestricted'

/** Every voice that can be chosen: those of both providers and the user's own, which it also saves and deletes. */
export function useVoiceCatalog() {
  const microsoft = useProviderVoices('microsoft')
  const elevenlabs = useProviderVoices('elevenlabs')
  const loading = microsoft.loading || elevenlabs.loading
  const [editor] = useState(() => new CustomVoiceEditor())
  const [records, setRecords] = useState(() => editor.getAllVoices())

  const stockVoices = useMemo(
    () => [...elevenlabs.voices, ...microsoft.voices],
    [elevenlabs.voices, microsoft.voices],
  )
  const allVoices = useMemo((): TtsVoiceSummary[] => {
    const providers = new Set(stockVoices.map(({ provider }) => provider))
    const offered = records.filter(({ providerConfig }) => providers.has(providerConfig.provider))
    return [...stockVoices, ...offered.flatMap(record => summarizeCustomVoice(record) ?? [])]
  }, [stockVoices, records])

  /** A custom voice is changed; of any other, a new one is made. Returns it as it is listed now. */
  function saveVoice(voice: TtsVoiceSummary, name: string, config: TtsProviderConfig) {
    const existing = findRecord(voice, records)
    if (existing) editor.updateCustomVoice(existing.storeId, ttsProviderConfigToStorableConfig(config), name)
    const saved = editor.getVoiceById(existing?.storeId ?? editor.saveCustomVoice(voice.id, name, config))
    setRecords(editor.getAllVoices())
    return saved ? summarizeCustomVoice(saved) : undefined
  }

  function deleteRecords(deleted: readonly { storeId: string }[]): void {
    for (const { storeId } of deleted) editor.deleteCustomVoice(storeId)
    setRecords(editor.getAllVoices())
  }

  return { microsoft, elevenlabs, loading, records, stockVoices, allVoices, saveVoice, deleteRecords }
}
