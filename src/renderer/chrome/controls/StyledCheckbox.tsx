/*
 * Pairs a native checkbox input, which handles focus, keys and label clicks, with a span that only
 * draws the state. A change calls onChange without a value; the picture follows once the owner
 * passes the new isChecked.
 */
import { palette } from '../../resources/palette'
import sharedStyles from '../../resources/sharedStyles.module.css'
import styles from './StyledCheckbox.module.css'

export interface StyledCheckboxProps {
  isChecked: boolean
  onChange: () => void
  /** The id of the native box, for its label. */
  sharedId: string
  /**
   * Fill while unchecked. Without it the box has checkedColor in both states, and the check mark
   * and border tell them apart.
   */
  backgroundColor?: string
  /**
   * Used only while unchecked, since the checked box has no border.
   */
  borderColor?: string
  checkedColor?: string
  checkmarkColor?: string
}

/** The application's check box. Its owner keeps the state. */
export function StyledCheckbox({
  isChecked,
  onChange,
  sharedId,
  backgroundColor,
  borderColor = 'transparent',
  checkedColor = palette.accentPurple,
  checkmarkColor = 'white',
}: StyledCheckboxProps) {
  return (
    <span className={`${styles.checkbox} ${sharedStyles.keyboardFocusWithinOutlineStyling}`}>
      <input
        type="checkbox"
        className={sharedStyles.invisibleInput}
        id={sharedId}
        checked={isChecked}
        onChange={onChange}
      />
      <span
        className={styles.box}
        style={{
          background: isChecked ? checkedColor : (backgroundColor ?? checkedColor),
          border: isChecked ? 'none' : `1px solid ${borderColor}`,
        }}
      >
        {isChecked && (
          <svg width={10} height={8} viewBox="0 0 10 8" aria-hidden={true}>
            <path
              d="M1 4.2 3.7 6.8 9 1.2"
              fill="none"
              stroke={checkmarkColor}
              strokeWidth={1.8}
              strokeLinecap="round"
              strokeLinejoin="round"
            />
          </svg>
        )}
      </span>
    </span>
  )
}
