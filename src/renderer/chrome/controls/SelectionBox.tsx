/*
 * Draws one choice as a single button that holds a picture, a header and a description. The tile
 * keeps no state: the owner passes isSelected and decides on a click which tile is selected next,
 * so nothing here makes one tile exclude another.
 */
import type { ComponentType, ReactNode } from 'react'
import sharedStyles from '../../resources/sharedStyles.module.css'
import styles from './SelectionBox.module.css'

interface SelectionBoxProps {
  ImageComponent: ComponentType
  onClick: () => void
  isSelected: boolean
  headerText: string
  /** Follows the header text. */
  HeaderGlyph?: ComponentType
  descriptionText: string
  /**
   * Goes to the native disabled attribute, so the browser sends no clicks; disabledOverlay is
   * shown only with it.
   */
  isDisabled?: boolean
  /** Drawn over the picture while the tile is disabled. */
  disabledOverlay?: ReactNode
  tooltip?: string
}

/** A large tile with a picture, for a choice between a few ways to do something. */
export function SelectionBox({
  ImageComponent,
  onClick,
  isSelected,
  headerText,
  HeaderGlyph,
  descriptionText,
  isDisabled = false,
  disabledOverlay,
  tooltip,
}: SelectionBoxProps) {
  // States that do not apply leave false here, which is filtered out before the join; otherwise
  // the word "false" would become a class.
  const classes = [
    styles.tile,
    sharedStyles.keyboardFocusOutlineStyling,
    isSelected && styles.selected,
    isDisabled && styles.disabled,
  ]
  return (
    <button
      type="button"
      className={classes.filter(Boolean).join(' ')}
      aria-pressed={isSelected}
      disabled={isDisabled}
      title={tooltip}
      onClick={onClick}
    >
      <span className={styles.picture}>
        <span className={styles.image}>
          <ImageComponent />
        </span>
        {isDisabled && disabledOverlay && <span className={styles.overlay}>{disabledOverlay}</span>}
      </span>
      <span className={styles.text}>
        <span className={styles.header}>
          {headerText}
          {HeaderGlyph && <HeaderGlyph />}
        </span>
        <span className={styles.description}>{descriptionText}</span>
      </span>
    </button>
  )
}
