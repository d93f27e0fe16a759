import { memo } from 'react'
import { leadTabInto } from '../../chrome/controls/leadTabInto'
import { useProjectStore } from '../../editor/useProjectStore'
import { accessibilityStrings } from '../../resources/accessibility'
import { EffectSwitch } from './editors/EffectSwitch'
import { EffectList } from './library/EffectList'
import styles from './PropertiesPanel.module.css'

const labels = accessibilityStrings.effectBin

/** Opens beside the tray: the editor of the selected effect, or the library for the place behind the last one. */
export const EffectBin = memo(function EffectBin() {
  const index = useProjectStore(state => state.selectedEffectIndex)
  const effectId = useProjectStore(state => state.selectedEffect)
  if (index < 0) return null
  return (
    // A drag or a half-typed number must not pass over to another effect.
    <div
      key={`${index} ${effectId}`}
      ref={leadTabInto}
      className={styles.bin}
      role="dialog"
      aria-label={effectId ? labels.effectSettings(effectId) : labels.effectSelection}
    >
      {effectId ? <EffectSwitch name={effectId} /> : <EffectList />}
    </div>
  )
})
