import { classNames, zIndex } from '../../foundation/screen/interfaceConstants'
import { ExportDropdownButton } from '../../views/export/ExportDropdownButton'
import { AccountWidgetWrapper } from '../account/AccountWidget'
import { WinMenu } from '../menus/WinMenu'
import styles from './Header.module.css'
import { NotificationBar } from './NotificationBar'

export function Header() {
  return (
    <div className={`${styles.header} ${classNames.eventHandlingBoundary}`}>
      {/* Outside the header's layer, or its menus would lie under every dialog. */}
      <WinMenu />
      <div className={styles.belowMenus} style={{ zIndex: zIndex.header }}>
        <div className={styles.widgets}>
          <div className={styles.right}>
            <AccountWidgetWrapper />
            <ExportDropdownButton />
          </div>
        </div>
        <NotificationBar />
      </div>
    </div>
  )
}
