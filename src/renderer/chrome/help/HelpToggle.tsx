/*
 * Draws the question mark button that flips the showEnhancedHelp setting and reports the new state
 * to analytics. The same setting decides whether a HelpPopover reacts to the pointer, so this
 * button's own tip appears only while tips are on.
 */
import { verbolo_analytics_default } from '../../foundation/cloud/verboloAnalytics'
import { Settings } from '../../foundation/settings/Settings'
import { accessibilityStrings } from '../../resources/accessibility'
import { useSettingsStore } from '../../stores/useSettingsStore'
import { SimpleButton } from '../../stylekit/SimpleButton'
import { HelpPopover } from './HelpPopover'
import styles from './HelpPopover.module.css'

/** Switches the tips of the whole window on and off. */
export function HelpToggle() {
  const isOn = useSettingsStore(state => state.showEnhancedHelp)
  const toggle = () => {
    // The setting is flipped first, so that the report below reads the new value.
    Settings.showEnhancedHelp = !Settings.showEnhancedHelp
    verbolo_analytics_default.toggleHelp({ help: Settings.showEnhancedHelp ? 'on' : 'off' })
  }
  return (
    <HelpPopover location="helpToggle">
      <SimpleButton
        buttonType="dark"
        className={styles.toggle}
        centerContent={true}
        aria-label={accessibilityStrings.helpToggle[isOn ? 'disable' : 'enable']}
        aria-pressed={isOn}
        onClick={toggle}
      >
        ?
      </SimpleButton>
    </HelpPopover>
  )
}
