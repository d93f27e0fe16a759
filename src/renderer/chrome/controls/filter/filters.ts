/** One value, or the ticked ones of a section of check boxes. */
export type FilterValue = string | readonly string[]
export type FilterValues = Readonly<Record<string, FilterValue>>

interface CommonSection {
  readonly label: string
  readonly options: readonly { readonly label: string; readonly value: string }[]
  /** Columns of the options' grid. */
  readonly columns?: number
  /** How much of the section's width the grid takes. */
  readonly widthPercent?: number
  readonly disabled?: boolean
}

interface RadioFilter extends CommonSection {
  readonly type: 'radio'
  readonly defaultValue: string
  /** A grid column template in place of equal columns. */
  readonly itemColumnSpacing?: string
}

interface CheckboxFilter extends CommonSection {
  readonly type: 'checkbox'
  readonly defaultValue: readonly string[]
}

interface DropdownFilter extends CommonSection {
  readonly type: 'dropdown'
  readonly defaultValue: string
  readonly widthPx?: number
}

export type FilterSection = RadioFilter | CheckboxFilter | DropdownFilter

export interface FilterConfig {
  /** Shown in the order of the keys. */
  readonly sections: Readonly<Record<string, FilterSection>>
  readonly strings: { readonly filterButtonAriaLabel: string; readonly clearAllLabel: string }
}

/** The value of every section: the given value, else its default. An empty text counts as none. */
export function completeFilters({ sections }: FilterConfig, given: FilterValues = {}): FilterValues {
  const values = Object.entries(sections).map(([key, { defaultValue }]) => [key, given[key] || defaultValue])
  return Object.fromEntries(values)
}

/** How much is filtered, for complete values. */
export function countFilters({ sections }: FilterConfig, values: FilterValues): number {
  const counts = Object.entries(sections).map(([key, { type, defaultValue }]) => {
    const value = values[key]!
    return type === 'checkbox' ? value.length : Number(value !== defaultValue)
  })
  return counts.reduce((sum, count) => sum + count, 0)
}

type Fields<Section> = Omit<Section, 'type'>
export const createRadioFilter = (fields: Fields<RadioFilter>): RadioFilter => ({ ...fields, type: 'radio' })
export const createCheckboxFilter = (fields: Fields<CheckboxFilter>): CheckboxFilter => ({
  ...fields,
  type: 'checkbox',
})
export const createDropdownFilter = (fields: Fields<DropdownFilter>): DropdownFilter => ({
  ...fields,
  type: 'dropdown',
})
