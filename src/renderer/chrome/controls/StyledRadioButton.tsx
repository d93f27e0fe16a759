/*
 * Pairs a native radio input with a drawn circle and leaves the state to the owner. The same
 * onChange serves the input's change event and the onEnterKey handler, as Enter alone does not
 * check a radio input. sharedId is also the group name, so buttons with different ids form no
 * native group, and the owner has to clear the others when one is chosen.
 */
import { palette } from '../../resources/palette'
import sharedStyles from '../../resources/sharedStyles.module.css'
import { onEnterKey } from './onEnterKey'
import styles from './StyledRadioButton.module.css'

interface StyledRadioButtonProps {
  isChecked: boolean
  onChange: () => void
  /** The id, name and value of the native button, for its label. */
  sharedId: string
  /**
   * Fill while unchecked; falls back to checkedColor, which leaves the border and the dot to show
   * the state.
   */
  backgroundColor?: string
  borderColor?: string
  checkedBorderColor?: string
  checkedColor?: string
  innerCircleColor?: string
}

/** The application's radio button. Its owner keeps the state. */
export function StyledRadioButton({
  isChecked,
  onChange,
  sharedId,
  backgroundColor,
  borderColor = 'rgba(255, 255, 255, 0.6)',
  checkedBorderColor = 'white',
  checkedColor = palette.createPanel.filterPanel.checkBox.backgroundColor,
  innerCircleColor = palette.accentYellow,
}: StyledRadioButtonProps) {
  return (
    <span className={`${styles.radio} ${sharedStyles.keyboardFocusWithinOutlineStyling}`}>
      <input
        type="radio"
        className={sharedStyles.invisibleInput}
        id={sharedId}
        name={sharedId}
        value={sharedId}
        checked={isChecked}
        onChange={onChange}
        onKeyDown={onEnterKey(onChange)}
      />
      <span
        className={styles.circle}
        style={{
          background: isChecked ? checkedColor : (backgroundColor ?? checkedColor),
          borderColor: isChecked ? checkedBorderColor : borderColor,
        }}
      >
        {isChecked && <span className={styles.dot} style={{ background: innerCircleColor }} />}
      </span>
    </span>
  )
}
