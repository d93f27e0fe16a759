import { useProjectEditor, useProjectStore } from '../../editor/useProjectStore'
import { classNames, zIndex } from '../../foundation/screen/interfaceConstants'
import { ExportDropdownButton } from '../../views/export/ExportDropdownButton'
import { SyncButton } from '../../views/kelvista/SyncButton'
import { SuggestedEditsDropdown } from '../../views/suggestedEdits/SuggestedEditsDropdown'
import { TranslateDropdown } from '../../views/translation/TranslateDropdown'
import { AccountWidgetWrapper } from '../account/AccountWidget'
import { HelpToggle } from '../help/HelpToggle'
import { WinMenu } from '../menus/WinMenu'
import styles from './Header.module.css'
import { NotificationBar } from './NotificationBar'
import { UpdateWidget } from './UpdateWidget'

export function Header() {
  const { recording } = useProjectEditor()
  const isLinked = useProjectStore(state => state.continuousEditing)
  return (
    <div className={`${styles.header} ${classNames.eventHandlingBoundary}`}>
      {/* Outside the header's layer, or its menus would lie under every dialog. */}
      <WinMenu />
      <div className={styles.belowMenus} style={{ zIndex: zIndex.header }}>
        <div className={styles.widgets}>
          <div className={styles.left}>
            <SuggestedEditsDropdown />
            <TranslateDropdown />
          </div>
          <div className={styles.right}>
            <UpdateWidget />
            <AccountWidgetWrapper recording={recording} />
            <HelpToggle />
            {isLinked ? <SyncButton /> : <ExportDropdownButton />}
          </div>
        </div>
        <NotificationBar />
      </div>
    </div>
  )
}
