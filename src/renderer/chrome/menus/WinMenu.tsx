import { memo, useEffect, useState } from 'react'
import { registerHandler, unregisterHandler } from '../../foundation/commands/commandBus'
import { zIndex } from '../../foundation/screen/interfaceConstants'
import { TopLevelMenu } from './TopLevelMenu'
import styles from './WinMenu.module.css'

/** The strip along the top of the window: the menu bar, the title, and room for the system's window controls. */
export const WinMenu = memo(function WinMenu() {
  const [title, setTitle] = useState('')

  useEffect(() => {
    const handler = registerHandler('updateWindowTitle', (_event, _filePath, newTitle) => setTitle(newTitle))
    return () => unregisterHandler('updateWindowTitle', handler)
  }, [])

  return (
    <header className={styles.strip} style={{ zIndex: zIndex.applicationMenu }}>
      <TopLevelMenu />
      <div className={styles.title}>{title}</div>
    </header>
  )
})
