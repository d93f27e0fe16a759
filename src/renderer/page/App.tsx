import { useEffect } from 'react'
import { InputDialogContainer } from '../chrome/dialogs/InputDialogContainer'
import { WinMenu } from '../chrome/menus/WinMenu'
import { ModalProgress } from '../chrome/progress/ModalProgress'
import { initializeShortcuts } from '../chrome/shortcuts/initializeShortcuts'
import { registerHandlers, sendCommand, unregisterHandlers } from '../foundation/commands/commandBus'
import sharedStyles from '../resources/sharedStyles.module.css'
import styles from './App.module.css'

/** The editor's page. The document, the waveform and the controls find their places below the menu bar. */
export function App() {
  useEffect(() => {
    initializeShortcuts()
    // Nothing here can be lost yet, so closing needs no question.
    const handlers = registerHandlers({
      beginClosingMainWindow: () => sendCommand('finishClosingMainWindow'),
    })
    sendCommand('appReadyToInteract')
    return () => unregisterHandlers(handlers)
  }, [])

  return (
    <>
      <main className={`${styles.frame} ${sharedStyles.lightScrollbarStyles}`}>
        <WinMenu />
      </main>
      <ModalProgress />
      <InputDialogContainer />
    </>
  )
}
