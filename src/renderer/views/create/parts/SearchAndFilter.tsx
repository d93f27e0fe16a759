/*
 * Puts a search box beside a filter button and passes what the user enters straight to the
 * caller's callbacks. Neither component here holds state, so the caller does the searching and
 * filtering.
 */
import { memo } from 'react'
import { FilterButton } from '../../../chrome/controls/filter/FilterButton'
import type { FilterConfig, FilterValues } from '../../../chrome/controls/filter/filters'
import sharedStyles from '../../../resources/sharedStyles.module.css'
import { strings } from '../../../resources/strings'
import { SearchGlyph } from './flyoutGlyphs'
import styles from './listParts.module.css'

interface SearchBoxProps {
  /** Receives the whole text after every edit. */
  onSearch: (text: string) => void
}

interface SearchAndFilterProps extends SearchBoxProps {
  filterConfig: FilterConfig
  onFilterChange: (values: FilterValues) => void
  /** Taken over whenever it is another object. */
  initialFilterValues?: FilterValues
  /** In pixels */
  flyoutWidth?: number
}

/**
 * The memo compares props by identity: a config or callback created anew on each render of the
 * parent makes it render again.
 */
export const SearchAndFilter = memo(function SearchAndFilter(props: SearchAndFilterProps) {
  return (
    <div className={styles.searchAndFilter}>
      <SearchBox onSearch={props.onSearch} />
      <FilterButton
        config={props.filterConfig}
        onFilterChange={props.onFilterChange}
        initialValues={props.initialFilterValues}
        flyoutWidth={props.flyoutWidth}
      />
    </div>
  )
})

export function SearchBox({ onSearch }: SearchBoxProps) {
  // The input is uncontrolled: the page keeps its text, and a caller that resets its own search
  // text doesn't empty the box. As the label encloses both, a click on the glyph focuses the
  // input.
  return (
    <label className={`${styles.searchBox} ${sharedStyles.keyboardFocusWithinOutlineStyling}`}>
      <SearchGlyph />
      <input
        type="text"
        placeholder={strings.search}
        aria-label={strings.search}
        spellCheck={false}
        onChange={event => onSearch(event.target.value)}
      />
    </label>
  )
}
