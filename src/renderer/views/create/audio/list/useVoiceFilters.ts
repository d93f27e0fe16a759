import { useCallback, useMemo, useState } from 'react'
import {
  anyValue,
  filterVoices,
  getDefaultFilterValues,
  isFiltering,
  type VoiceFilterValues,
} from '../../../../voice/catalog/filterVoices'
import type { TtsVoiceSummary } from '../../../../voice/lists/TtsVoiceSummary'

export type VoiceFilters = ReturnType<typeof useVoiceFilters>

/** The search text and the filters, and the voices that they leave. */
export function useVoiceFilters(allVoices: readonly TtsVoiceSummary[], projectLanguage: string) {
  const [searchText, setSearchText] = useState('')
  const [values, setValues] = useState(() => getDefaultFilterValues(projectLanguage))
  const [followedLanguage, setFollowedLanguage] = useState(projectLanguage)

  // Each language has accents of its own.
  const changeValues = useCallback(
    (next: VoiceFilterValues) =>
      setValues(old => (next.language === old.language ? next : { ...next, accent: anyValue })),
    [],
  )
  /** The language stays: a voice that was just saved under it would otherwise be selected and not shown. */
  const startAfresh = useCallback(() => {
    setSearchText('')
    setValues(({ language }) => getDefaultFilterValues(language))
  }, [])

  if (projectLanguage !== followedLanguage) {
    setFollowedLanguage(projectLanguage)
    changeValues({ ...values, language: projectLanguage })
  }

  return {
    values,
    voices: useMemo(() => filterVoices(allVoices, values, searchText), [allVoices, values, searchText]),
    isFiltering: isFiltering(values, searchText, projectLanguage),
    setSearchText,
    changeValues,
    startAfresh,
  }
}
