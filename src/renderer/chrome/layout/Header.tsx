import { classNames, zIndex } from '../../foundation/screen/interfaceConstants'
import { ExportDropdownButton } from '../../views/export/ExportDropdownButton'
import { AccountWidgetWrapper } from '../account/AccountWidget'
import { WinMenu } from '../menus/WinMenu'
import styles from './Header.module.css'
import { NotificationBar } from './NotificationBar'

export function Header() {
  return (
    <header
      className={`${styles.header} ${classNames.eventHandlingBoundary}`}
      style={{ zIndex: zIndex.header }}
    >
      <WinMenu />
      <div className={styles.widgets}>
        <div className={styles.right}>
          <AccountWidgetWrapper />
          <ExportDropdownButton />
        </div>
      </div>
      <NotificationBar />
    </header>
  )
}
