import type { MouseEvent } from 'react'
import { CheckMark, FlyoutArrow } from '../../pictures/dropdownPictures'
import styles from './DropdownListItem.module.css'

export interface DropdownOption {
  id: string
  label: string
  disabled?: boolean
  /** Draws a line above the row. */
  isSectionStart?: boolean
  isSelected?: boolean
  hotkey?: string
  /** Shown only when there is no hotkey. */
  badgeText?: string | number
  colorCode?: 'none' | 'highlighted' | 'filler-word' | 'new'
  /** Anything but "none" makes the row a heading; "fillerWord" colours it as one of filler words. */
  headerStyle?: string
  /** The rows of the flyout; one level is shown. */
  subOptions?: DropdownOption[]
}

interface DropdownListItemProps {
  option: DropdownOption
  /** By which its list names it as the active row. */
  rowId?: string
  /** Enter would choose it. */
  isActive?: boolean
  /** The row keeps a column for its check mark. */
  isSelectable: boolean
  hasDivider: boolean
  isFlyoutOpen?: boolean
  onChoose: (id: string) => void
  onHover?: () => void
}

export function isHeader({ headerStyle = 'none' }: DropdownOption): boolean {
  return headerStyle !== 'none'
}

function textColor({ colorCode, isSelected, subOptions }: DropdownOption): string | undefined {
  if (colorCode === 'highlighted') return styles.highlighted
  if (isSelected || subOptions?.some(option => option.isSelected)) return styles.selected
  return colorCode === 'filler-word' ? styles.fillerWord : undefined
}

const badgeColors = {
  none: undefined,
  highlighted: undefined,
  'filler-word': styles.fillerWordBadge,
  new: styles.newBadge,
}

/** One row of a dropdown list or of its flyout. */
export function DropdownListItem({
  option,
  rowId,
  isActive = false,
  isSelectable,
  hasDivider,
  isFlyoutOpen = false,
  onChoose,
  onHover,
}: DropdownListItemProps) {
  const {
    id,
    label,
    disabled,
    isSelected = false,
    hotkey,
    badgeText,
    colorCode = 'none',
    subOptions,
  } = option
  const divider = hasDivider && <div className={styles.divider} role="presentation" />
  if (isHeader(option)) {
    return (
      <>
        {divider}
        <div
          className={`${styles.header} ${option.headerStyle === 'fillerWord' ? styles.fillerWordHeader : ''}`}
          role="presentation"
        >
          {label}
        </div>
      </>
    )
  }

  const choose = (event: MouseEvent) => {
    event.stopPropagation()
    onChoose(id)
  }
  return (
    <>
      {divider}
      {/* biome-ignore lint/a11y/useKeyWithClickEvents: the list has the keys. */}
      <div
        id={rowId}
        className={[styles.row, isActive && styles.active, disabled && styles.disabled, textColor(option)]
          .filter(Boolean)
          .join(' ')}
        role="option"
        tabIndex={-1}
        aria-selected={isSelected}
        aria-disabled={disabled || undefined}
        title={label}
        // The focus stays on the list.
        onMouseDown={event => event.preventDefault()}
        onClick={disabled ? undefined : choose}
        onMouseEnter={disabled ? undefined : onHover}
      >
        {isSelectable && <span className={styles.check}>{isSelected && <CheckMark />}</span>}
        <span className={styles.label}>{label}</span>
        {hotkey && <span className={styles.hotkey}>{hotkey}</span>}
        {!hotkey && badgeText !== undefined && badgeText !== '' && (
          <span className={`${styles.badge} ${badgeColors[colorCode] ?? ''}`}>{badgeText}</span>
        )}
        {Boolean(subOptions?.length) && (
          <span className={`${styles.arrow} ${isFlyoutOpen ? styles.openArrow : ''}`}>
            <FlyoutArrow />
          </span>
        )}
      </div>
    </>
  )
}
