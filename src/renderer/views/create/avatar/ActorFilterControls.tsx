/*
 * Puts a search box and a gender filter above the actors, and turns the generic filter values that
 * come back into ActorFilters. It holds no state: text and filters go straight up to the parent,
 * which does the filtering.
 */
import { memo, useMemo } from 'react'
import type { ActorFilters } from '../../../ai/avatars/actors/actorFilters'
import { createRadioFilter, type FilterConfig } from '../../../chrome/controls/filter/filters'
import { strings } from '../../../resources/strings'
import { SearchAndFilter } from '../parts/SearchAndFilter'

const texts = strings.generateAvatar.filtering

const avatarFilterConfig: FilterConfig = {
  sections: {
    gender: createRadioFilter({
      label: texts.genderLabel,
      defaultValue: 'All',
      options: [
        { label: texts.gender.all, value: 'All' },
        { label: texts.gender.feminine, value: 'female' },
        { label: texts.gender.masculine, value: 'male' },
      ],
      itemColumnSpacing: '0.85fr 1.25fr 1fr',
    }),
  },
  strings: { filterButtonAriaLabel: texts.ariaLables.filterButton, clearAllLabel: texts.clearAllLabel },
}

interface ActorFilterControlsProps {
  initialFilters: ActorFilters
  onSearchChange: (text: string) => void
  onFilterChange: (filters: ActorFilters) => void
}

/**
 * Memoized, so it renders again only for new prop references; the panel passes state setters and
 * filters that it computes once.
 */
export const ActorFilterControls = memo(function ActorFilterControls(props: ActorFilterControlsProps) {
  // Taken out so that the memo below depends on the string: a new object with the same gender
  // changes nothing.
  const { gender } = props.initialFilters
  return (
    <SearchAndFilter
      filterConfig={avatarFilterConfig}
      initialFilterValues={useMemo(() => ({ gender }), [gender])}
      flyoutWidth={308}
      onSearch={props.onSearchChange}
      onFilterChange={values => props.onFilterChange({ gender: String(values.gender) })}
    />
  )
})
