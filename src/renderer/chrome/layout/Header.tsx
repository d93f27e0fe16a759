import { classNames, zIndex } from '../../foundation/screen/interfaceConstants'
import { AccountWidgetWrapper } from '../account/AccountWidget'
import { WinMenu } from '../menus/WinMenu'
import styles from './Header.module.css'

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
        </div>
      </div>
    </header>
  )
}
