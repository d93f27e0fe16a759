import { accessibilityStrings } from '../../../resources/accessibility'
import { getEffectString } from '../../../resources/effectTexts'
import styles from './controls.module.css'

export function getControlTexts(effectId: string, parameterName: string) {
  const label = getEffectString(effectId, parameterName, 'label')
  const subLabel = getEffectString(effectId, parameterName, 'subLabel', false)
  return {
    label,
    subLabel,
    tooltip: getEffectString(effectId, parameterName, 'tooltip', false),
    /** For screen readers. */
    name: accessibilityStrings.effectControls.toggleSwitchGroup(label, subLabel),
  }
}

/** Stands under a control, which says the same to screen readers. */
export const ControlLabel = ({ label, subLabel }: { label: string; subLabel?: string }) => (
  <div className={styles.label} aria-hidden={true}>
    {label}
    {subLabel && <div className={styles.subLabel}>{subLabel}</div>}
  </div>
)
