import { type KeyboardEvent, memo } from 'react'
import { leadTabInto } from '../../chrome/controls/leadTabInto'
import { classNames, zIndex } from '../../foundation/screen/interfaceConstants'
import { Settings } from '../../foundation/settings/Settings'
import { accessibilityStrings } from '../../resources/accessibility'
import { propertiesPanelStrings } from '../../resources/effectTexts'
import { useSettingsStore } from '../../stores/useSettingsStore'
import { useUiOptionsStore } from '../../stores/useUiOptionsStore'
import { EffectBin } from './EffectBin'
import { FxButton } from './FxButton'
import { OutputMeter } from './output/OutputMeter'
import styles from './PropertiesPanel.module.css'
import { DockGlyph } from './panelGlyphs'
import { EffectsTray } from './tray/EffectsTray'

const labels = accessibilityStrings.propertiesPanel

/** The project's effects and its output. It has two places, beside the script and over its button, and shows in one. */
export const PropertiesPanel = memo(function PropertiesPanel({
  isDockedLocation,
}: {
  isDockedLocation: boolean
}) {
  const isShown = useUiOptionsStore(state => state.showPropertiesPanel)
  const isDocked = useSettingsStore(state => state.dockPropertiesPanel)
  if (!isShown || isDocked !== isDockedLocation) return null
  return (
    <section
      ref={leadTabInto}
      className={`${isDocked ? styles.docked : styles.floating} ${classNames.eventHandlingBoundary}`}
      style={isDocked ? undefined : { zIndex: zIndex.propertiesPanelDropdown }}
      aria-label={labels.regionLabel}
    >
      <EffectBin />
      <div className={styles.mainColumn}>
        <FxButton />
        <div className={styles.outputHeader}>{propertiesPanelStrings.outputTrayHeader}</div>
        <EffectsTray />
        <OutputMeter />
        <div className={styles.footer}>
          {propertiesPanelStrings.footerText}
          <DockButton isDocked={isDocked} />
        </div>
      </div>
    </section>
  )
})

function DockButton({ isDocked }: { isDocked: boolean }) {
  const label = isDocked ? labels.dockButton.undock : labels.dockButton.dock
  const flip = () => {
    Settings.dockPropertiesPanel = !isDocked
  }
  const takeSpace = (event: KeyboardEvent) => {
    if (event.key !== ' ') return
    // It would start playback.
    event.preventDefault()
    event.stopPropagation()
    flip()
  }
  return (
    <button
      type="button"
      className={styles.dockButton}
      title={label}
      aria-label={label}
      onClick={flip}
      onKeyDown={takeSpace}
    >
      <DockGlyph isDocked={isDocked} />
    </button>
  )
}
