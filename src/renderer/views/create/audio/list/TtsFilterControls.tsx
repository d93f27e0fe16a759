/*
 * Connects the voice filters' state to the search box and filter flyout. The available choices are
 * derived from the catalog's voices, and what the user picks or types goes back through the
 * callbacks of the filters object.
 */
import { useEffect, useMemo } from 'react'
import type { FilterValues } from '../../../../chrome/controls/filter/filters'
import type { VoiceFilterValues } from '../../../../voice/catalog/filterVoices'
import { isAvailable, type VoiceCatalog } from '../../../../voice/catalog/useVoiceCatalog'
import { SearchAndFilter } from '../../parts/SearchAndFilter'
import { createVoiceFilterConfig, dropdownFilterWidthPx } from './createVoiceFilterConfig'
import type { VoiceFilters } from './useVoiceFilters'

interface TtsFilterControlsProps {
  catalog: VoiceCatalog
  filters: VoiceFilters
  projectLanguage: string
}

export function TtsFilterControls({ catalog, filters, projectLanguage }: TtsFilterControlsProps) {
  // An effect below returns startAfresh as its cleanup. That runs on unmount, but also when the
  // function's identity changes, so it must stay the same between renders or it would run while
  // the controls are in use.
  const { values, changeValues, setSearchText, startAfresh } = filters
  const hasPremiumVoices = isAvailable(catalog.elevenlabs)
  // The chosen language is a dependency because the accents on offer belong to it: picking another
  // language rebuilds the configuration.
  const config = useMemo(
    () => createVoiceFilterConfig(catalog.allVoices, values.language, projectLanguage, hasPremiumVoices),
    [catalog.allVoices, values.language, projectLanguage, hasPremiumVoices],
  )
  // The search box comes back empty.
  useEffect(() => startAfresh, [startAfresh])
  return (
    <SearchAndFilter
      onSearch={setSearchText}
      filterConfig={config}
      onFilterChange={chosen => changeValues(chosen as VoiceFilterValues)}
      initialFilterValues={values as FilterValues}
      flyoutWidth={dropdownFilterWidthPx + 40}
    />
  )
}
