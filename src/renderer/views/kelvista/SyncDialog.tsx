import { CommandButton } from '../../chrome/controls/CommandButton'
import type { CaptionsType } from '../../export/kelvista/options/KelvistaSyncOptions'
import { classNames, zIndex } from '../../foundation/screen/interfaceConstants'
import { strings } from '../../resources/strings'
import { KelvistaExportActionsArea } from './KelvistaExportActionsArea'
import optionStyles from './kelvistaOptions.module.css'
import styles from './SyncButton.module.css'
import { CaptionsDropdown, KelvistaEditSettingsDropdown } from './settingGroups'

const texts = strings.exportKelvista.syncDialog
const WIDTH = 195
const captionTypes: CaptionsType[] = ['syncNoCaptions', 'syncDefaultCaptions', 'syncDynamicCaptions']

/** The settings of a linked project. They hold from its next sync on. */
export function SyncDialog() {
  return (
    <div
      role="dialog"
      aria-label={`${texts.title1} ${texts.title2}`}
      className={`${styles.panel} ${classNames.hotkeyBoundary}`}
      style={{ zIndex: zIndex.exportDropdown }}
    >
      <h2 className={optionStyles.title}>
        {texts.title1}&nbsp;<span>{texts.title2}</span>
      </h2>
      <KelvistaExportActionsArea height={317} />
      <div className={styles.settings}>
        <KelvistaEditSettingsDropdown
          title={texts.editSettings}
          width={WIDTH}
          editLockedTracksAvailable={true}
        />
        <CaptionsDropdown title={texts.captions} width={WIDTH} openWidth={266} types={captionTypes} />
        <CommandButton command="terminateKelvistaSyncSession" buttonType="dark" className={styles.unlink}>
          {texts.unlinkFromKelvista}
        </CommandButton>
      </div>
    </div>
  )
}
