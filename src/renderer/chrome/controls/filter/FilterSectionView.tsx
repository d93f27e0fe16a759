/*
 * Draws one filter section under its label, as a dropdown, radio buttons or check boxes according
 * to the section's type. It keeps no state: the value comes in from the owner, and each choice
 * goes out through onChange as the section's complete new value.
 */
import { useId } from 'react'
import { palette } from '../../../resources/palette'
import { DropdownList } from '../dropdown/Dropdown'
import { StyledCheckbox } from '../StyledCheckbox'
import { StyledRadioButton } from '../StyledRadioButton'
import styles from './FilterButton.module.css'
import type { FilterSection, FilterValue } from './filters'

interface FilterSectionViewProps {
  section: FilterSection
  /**
   * A string for a radio or dropdown section, a list for check boxes. The types don't tie the two
   * props together, so the caller must pass a value that fits the section.
   */
  value: FilterValue
  onChange: (value: FilterValue) => void
}

const defaultColumns = 2
const defaultWidthPercent = 100
const { checkBox } = palette.createPanel.filterPanel

/** One labelled block of a filter flyout. */
export function FilterSectionView({ section, value, onChange }: FilterSectionViewProps) {
  const labelId = useId()
  return (
    <fieldset className={styles.section} aria-labelledby={labelId}>
      <div id={labelId} className={`${styles.heading} ${section.disabled ? styles.disabledHeading : ''}`}>
        {section.label}
      </div>
      {section.type === 'dropdown' ? (
        <DropdownList
          options={section.options.map(option => ({
            id: option.value,
            label: option.label,
            isSelected: option.value === value,
          }))}
          buttonType="dark"
          width={section.widthPx}
          openWidth={section.widthPx}
          alignment="top-left"
          isDisabled={section.disabled}
          aria-labelledby={labelId}
          onChange={onChange}
        />
      ) : (
        <FilterOptions section={section} value={value} onChange={onChange} />
      )}
    </fieldset>
  )
}

/**
 * Serves radio and checkbox sections, as the dropdown is handled before. An option's value is also
 * the id that its label points to, so it must be unique in the whole page and not just in its
 * section.
 */
function FilterOptions({ section, value, onChange }: FilterSectionViewProps) {
  const { columns = defaultColumns, widthPercent = defaultWidthPercent } = section
  // Where set, the template wins over the column count; without it, 3 columns give repeat(3, 1fr).
  const spacing = section.type === 'radio' ? section.itemColumnSpacing : undefined
  // Builds a new list, since the old one belongs to the owner's state. A new tick goes to the end:
  // from ['a', 'b'], toggling a gives ['b'], and toggling it again gives ['b', 'a'].
  const toggle = (option: string) => {
    const ticked = value as readonly string[]
    onChange(ticked.includes(option) ? ticked.filter(other => other !== option) : [...ticked, option])
  }
  return (
    <div
      className={styles.options}
      style={{ gridTemplateColumns: spacing ?? `repeat(${columns}, 1fr)`, width: `${widthPercent}%` }}
    >
      {section.options.map(option => (
        <div
          key={option.value}
          className={`${styles.option} ${section.disabled ? styles.disabledOption : ''}`}
        >
          {section.type === 'radio' ? (
            <StyledRadioButton
              sharedId={option.value}
              isChecked={value === option.value}
              onChange={() => onChange(option.value)}
            />
          ) : (
            <StyledCheckbox
              sharedId={option.value}
              isChecked={value.includes(option.value)}
              onChange={() => toggle(option.value)}
              backgroundColor={checkBox.backgroundColor}
              borderColor={checkBox.borderColor}
              checkedColor={palette.accentYellow}
              checkmarkColor={checkBox.checkColor}
            />
          )}
          <label htmlFor={option.value}>{option.label}</label>
        </div>
      ))}
    </div>
  )
}
