import { canEditTimelines, hasDynamicCaptions } from '../../export/kelvista/options/exportActions'
import type { CaptionsType, Destination } from '../../export/kelvista/options/KelvistaSyncOptions'
import {
  updateDestination,
  useKelvistaExportStore,
} from '../../export/kelvista/options/useKelvistaExportStore'
import { Settings } from '../../foundation/settings/Settings'
import sharedStyles from '../../resources/sharedStyles.module.css'
import { strings } from '../../resources/strings'
import { useSettingsStore } from '../../stores/useSettingsStore'
import styles from './kelvistaOptions.module.css'
import { KelvistaPicture } from './kelvistaPictures'
import { CaptionsDropdown, KelvistaEditSettingsDropdown, SettingGroup } from './settingGroups'

const texts = strings.exportKelvista
const WIDTH = 195
const plainCaptions: CaptionsType[] = ['syncDefaultCaptions', 'syncNoCaptions']

/** The settings of a hand-over, which can be folded away. */
export function AdvancedOptionsDropdown({ hasOriginalProject }: { hasOriginalProject: boolean }) {
  const isExpanded = useSettingsStore(settings => settings.showKelvistaExportSettings)
  const state = useKelvistaExportStore()
  const isTooOld = !canEditTimelines(state.kelvistaVersion)
  const destinations = [
    { id: 'originalProject', label: texts.originalProject, disabled: !hasOriginalProject },
    { id: 'new', label: texts.newProject },
    { id: 'currentlyOpen', label: texts.currentProject, disabled: isTooOld },
  ]
  return (
    <div className={styles.advanced}>
      <button
        type="button"
        className={`${styles.advancedHead} ${sharedStyles.keyboardFocusOutlineStyling}`}
        aria-expanded={isExpanded}
        onClick={() => {
          Settings.showKelvistaExportSettings = !isExpanded
        }}
      >
        {texts.settingsDropdown.title}
      </button>
      {isExpanded && (
        <div className={styles.groups}>
          <SettingGroup
            title={texts.settingsDropdown.projectTitle}
            picture={<KelvistaPicture />}
            width={WIDTH}
            options={destinations.map(option => ({ ...option, isSelected: option.id === state.destination }))}
            onChange={id => updateDestination(id as Destination)}
          />
          <KelvistaEditSettingsDropdown
            title={texts.settingsDropdown.edits}
            width={WIDTH}
            isDisabled={isTooOld || !state.clipEditOptionsAvailable}
            editLockedTracksAvailable={state.editLockedTracksAvailable}
          />
          <CaptionsDropdown
            title={texts.settingsDropdown.captioningTitle}
            width={WIDTH}
            isDisabled={isTooOld || !state.captioningAvailable}
            types={
              hasDynamicCaptions(state.kelvistaVersion)
                ? ['syncDynamicCaptions', ...plainCaptions]
                : plainCaptions
            }
          />
        </div>
      )}
    </div>
  )
}
