import { memo } from 'react'
import { Header } from './Header'
import styles from './ScriptPanel.module.css'

/** The upper part of the window: the header, and the script in all the room that is left. */
export const ScriptPanel = memo(function ScriptPanel() {
  return (
    <div className={styles.panel}>
      <Header />
      <div className={styles.scriptArea} />
    </div>
  )
})
