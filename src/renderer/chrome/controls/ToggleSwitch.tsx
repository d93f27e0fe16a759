/*
 * Builds a switch from a native checkbox input, with a track and a knob drawn next to it.
 * isChecked drives both the input and the picture, and onChange only asks the owner for the other
 * state. Enter is wired through onEnterKey, because a native checkbox is toggled by the space bar
 * alone.
 */
import { accessibilityStrings } from '../../resources/accessibility'
import sharedStyles from '../../resources/sharedStyles.module.css'
import { onEnterKey } from './onEnterKey'
import styles from './ToggleSwitch.module.css'

interface ToggleSwitchProps {
  isChecked: boolean
  onChange: () => void
  /** The track is a gradient between these two while the switch is on. */
  backgroundColorOnStart: string
  backgroundColorOnEnd: string
  tooltip?: string
  disabled?: boolean
  /**
   * Falls back to the tooltip, so a switch with a tooltip needs no separate name.
   */
  ariaLabel?: string
}

/** An on/off switch. Its owner keeps the state. */
export function ToggleSwitch({
  isChecked,
  onChange,
  backgroundColorOnStart,
  backgroundColorOnEnd,
  tooltip,
  disabled = false,
  ariaLabel = tooltip,
}: ToggleSwitchProps) {
  // The coloured layer stays in place and only its opacity changes, 0 for off and 1 for on.
  return (
    <span className={`${styles.switch} ${disabled ? styles.disabled : ''}`} title={tooltip}>
      <span className={`${styles.track} ${sharedStyles.keyboardFocusWithinOutlineStyling}`}>
        <span
          className={styles.on}
          style={{
            opacity: isChecked ? 1 : 0,
            background: `linear-gradient(to right, ${backgroundColorOnStart}, ${backgroundColorOnEnd})`,
          }}
        />
        <span className={`${styles.knob} ${isChecked ? styles.knobOn : ''}`} />
        <input
          type="checkbox"
          className={sharedStyles.invisibleInput}
          role={accessibilityStrings.roles.switch}
          aria-checked={isChecked}
          aria-label={ariaLabel}
          aria-disabled={disabled}
          checked={isChecked}
          disabled={disabled}
          onChange={onChange}
          onKeyDown={onEnterKey(onChange)}
        />
      </span>
    </span>
  )
}
