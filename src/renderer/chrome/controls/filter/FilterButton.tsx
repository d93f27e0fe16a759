/*
 * Shows a button with the number of filters that are set and, while open, a flyout to change them.
 * The choices live in the button's state and may be incomplete; each render fills the gaps with
 * the sections' defaults and hands the complete values down. A change in the flyout comes back as
 * a whole new set, which is stored and reported to the owner. Values that the owner passes later
 * are merged in without a report.
 */
import { memo, useRef, useState } from 'react'
import sharedStyles from '../../../resources/sharedStyles.module.css'
import { strings } from '../../../resources/strings'
import { ButtonElement } from '../../../stylekit/ButtonElement'
import { Close16x16Glyph } from '../../../stylekit/glyphs'
import { SimpleButton } from '../../../stylekit/SimpleButton'
import { FilterGlyph } from '../../pictures/filterPictures'
import { useListHeightLimit } from '../dropdown/useListHeightLimit'
import { useOpenLayer } from '../useOpenLayer'
import styles from './FilterButton.module.css'
import { FilterSectionView } from './FilterSectionView'
import { completeFilters, countFilters, type FilterConfig, type FilterValues } from './filters'

interface FilterButtonProps {
  config: FilterConfig
  /** Receives all values after each change by the user. */
  onFilterChange: (values: FilterValues) => void
  initialValues?: FilterValues
  /** In pixels */
  flyoutWidth?: number
}

const defaultFlyoutWidthPx = 460

/** A button that opens a flyout of filters and shows how many of them are set. */
export const FilterButton = memo(function FilterButton({
  config,
  onFilterChange,
  initialValues,
  flyoutWidth = defaultFlyoutWidthPx,
}: FilterButtonProps) {
  const [chosen, setChosen] = useState<FilterValues>({ ...initialValues })
  // The last object taken from the props. It is compared by identity, so a new object with equal
  // content is merged again and wins over the user's choices for its keys.
  const [takenOver, setTakenOver] = useState(initialValues)
  const [isOpen, setIsOpen] = useState(false)
  // Spans the button and the flyout. Otherwise a press on the button would count as outside and
  // close the flyout, and the click that follows would open it again.
  const control = useRef<HTMLDivElement>(null)
  useOpenLayer(control, () => setIsOpen(false), isOpen)

  // Setting state during the render makes React render again at once, before the old values are
  // shown. With {a: '1', b: '2'} chosen and {b: '3'} passed in, a stays '1' and b becomes '3'.
  if (initialValues !== takenOver) {
    setTakenOver(initialValues)
    setChosen({ ...chosen, ...initialValues })
  }

  const change = (next: FilterValues) => {
    setChosen(next)
    onFilterChange(next)
  }
  // Unticking the last box leaves an empty list, which is truthy and so isn't replaced by the
  // default.
  const values = completeFilters(config, chosen)
  // Two ticked boxes and one radio group off its default make 3.
  const count = countFilters(config, values)

  return (
    <div ref={control} className={styles.control}>
      <ButtonElement
        className={styles.button}
        aria-label={config.strings.filterButtonAriaLabel}
        aria-expanded={isOpen}
        onClick={() => setIsOpen(!isOpen)}
      >
        <FilterGlyph isActive={count > 0} />
        {count > 0 && <span className={styles.count}>{count}</span>}
      </ButtonElement>
      {isOpen && (
        <FilterFlyout
          config={config}
          values={values}
          width={flyoutWidth}
          onChange={change}
          onClose={() => setIsOpen(false)}
        />
      )}
    </div>
  )
})

interface FilterFlyoutProps {
  config: FilterConfig
  values: FilterValues
  width: number
  /**
   * Gets the values of all sections, even when only one has changed.
   */
  onChange: (values: FilterValues) => void
  onClose: () => void
}

const freeBelowFlyout = 64

function FilterFlyout({ config, values, width, onChange, onClose }: FilterFlyoutProps) {
  const flyout = useRef<HTMLDivElement>(null)
  // Without a limit the overflow stays unset too, so the flyout scrolls only when its height is
  // capped.
  const maxHeight = useListHeightLimit(flyout, undefined, freeBelowFlyout)
  return (
    <div
      ref={flyout}
      className={styles.flyout}
      style={{ width, maxHeight, overflowY: maxHeight ? 'auto' : undefined }}
    >
      <button
        type="button"
        className={`${styles.close} ${sharedStyles.keyboardFocusOutlineStyling}`}
        aria-label={strings.close}
        onClick={onClose}
      >
        <Close16x16Glyph fill="white" />
      </button>
      {Object.entries(config.sections).map(([key, section]) => (
        <FilterSectionView
          key={key}
          section={section}
          value={values[key]!}
          onChange={value => onChange({ ...values, [key]: value })}
        />
      ))}
      <SimpleButton
        buttonType="dark"
        centerContent={true}
        className={styles.clear}
        onClick={() => onChange(completeFilters(config))}
      >
        {config.strings.clearAllLabel}
      </SimpleButton>
    </div>
  )
}
