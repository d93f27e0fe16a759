// The dictionary lives in the settings. Of entries for one word, the last is the one that is spoken.
import type { PronunciationReplacement } from '../../foundation/settings/defaultSettings'
import { Settings } from '../../foundation/settings/Settings'
import { useSettingsStore } from '../../stores/useSettingsStore'
import { normalizePronunciationReplacement, normalizePronunciationSource } from './pronunciationDictionary'

export type Pronunciations = readonly PronunciationReplacement[]

export function saveReplacementsToSettings(list: Pronunciations): void {
  const ttsPronunciationReplacements = list.map(normalizePronunciationReplacement)
  Settings.ttsPronunciationReplacements = ttsPronunciationReplacements
  useSettingsStore.setState({ ttsPronunciationReplacements })
}

/** At the front, and still without a pronunciation. */
export function addPronunciationSourceWord(text: string): void {
  const entry = normalizePronunciationReplacement({ source: text, replacement: '' })
  const list = Settings.ttsPronunciationReplacements
  const isKnown = list.some(other => normalizePronunciationReplacement(other).source === entry.source)
  if (entry.source && !isKnown) saveReplacementsToSettings([entry, ...list])
}

export const mergePronunciationReplacements = (existing: Pronunciations, imported: Pronunciations) => [
  ...imported,
  ...existing,
]

/** For each entry, whether a later one has its word. */
export function markDuplicates(list: Pronunciations): boolean[] {
  const keys = list.map(({ source }) => normalizePronunciationSource(source))
  const activeIndices = new Map(keys.map((key, index) => [key, index]))
  return keys.map((key, index) => key !== '' && activeIndices.get(key) !== index)
}
