import { useEffect } from 'react'
import { CommandButton } from '../../chrome/controls/CommandButton'
import { useProjectStore } from '../../editor/useProjectStore'
import { initialize } from '../../export/kelvista/options/useKelvistaExportStore'
import { useKelvistaInstallStatusStore } from '../../export/kelvista/useKelvistaInstallStatusStore'
import { strings } from '../../resources/strings'
import { resetProgressState, useUiOptionsStore } from '../../stores/useUiOptionsStore'
import { SimpleButton } from '../../stylekit/SimpleButton'
import { useHeaderPopup } from '../controls/useHeaderPopup'
import { KelvistaPicture, SyncArrowPicture } from './kelvistaPictures'
import styles from './SyncButton.module.css'
import { SyncDialog } from './SyncDialog'

const FULL_FOR = 1000

/** Stands in the export button's place while the project is linked. A save is a sync. */
export function SyncButton() {
  const { kelvistaVersion, isLoading } = useKelvistaInstallStatusStore()
  const major = kelvistaVersion?.major ?? 0
  const hasWords = useProjectStore(state => state.project?.transcript.isEmpty === false)
  const { control, isOpen, toggle } = useHeaderPopup()

  useEffect(() => void initialize('linked', major), [major])

  return (
    <div className={styles.control}>
      <CommandButton command="saveFile" buttonType="dark" className={styles.sync}>
        <SyncButtonProgressOverlay />
        <span className={styles.label}>
          <KelvistaPicture />
          {strings.syncUI.sync}
        </span>
      </CommandButton>
      <div ref={control}>
        <SimpleButton
          buttonType="dark"
          className={styles.arrow}
          centerContent={true}
          tooltip={strings.syncUI.settings}
          aria-label={strings.syncUI.settings}
          aria-haspopup="dialog"
          aria-expanded={isOpen}
          isDisabled={!hasWords || isLoading || !kelvistaVersion}
          onClick={toggle}
        >
          <SyncArrowPicture />
        </SimpleButton>
        {isOpen && <SyncDialog />}
      </div>
    </div>
  )
}

function SyncButtonProgressOverlay() {
  const percent = useUiOptionsStore(({ progressState: { kelvistaSync } }) =>
    kelvistaSync.progressType === 'kelvistaSync' ? (kelvistaSync.value ?? 0) : 0,
  )
  useEffect(() => {
    if (percent < 100) return
    const timer = setTimeout(resetProgressState, FULL_FOR, 'kelvistaSync')
    return () => clearTimeout(timer)
  }, [percent])

  const width = Math.round(percent)
  const green = (opacity: number) => `rgba(129, 255, 0, ${opacity.toFixed(2)})`
  const background = `linear-gradient(to right, ${green(0.3)}, ${green(0.3 + (0.3 * width) / 100)})`
  return <span className={styles.fill} style={{ width: `${width}%`, background }} />
}
