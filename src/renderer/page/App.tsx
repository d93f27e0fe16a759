import { useEffect } from 'react'
import { InputDialogContainer } from '../chrome/dialogs/InputDialogContainer'
import { WinMenu } from '../chrome/menus/WinMenu'
import { ModalProgress } from '../chrome/progress/ModalProgress'
import { initializeShortcuts } from '../chrome/shortcuts/initializeShortcuts'
import { registerHandlers, sendCommand, unregisterHandlers } from '../foundation/commands/commandBus'
import styles from './App.module.css'
import { warnWithoutFolderAccess } from './warnWithoutFolderAccess'

/** The editor's page. The document, the waveform and the controls find their places below the menu bar. */
export function App() {
  useEffect(() => {
    initializeShortcuts()
    // Nothing here can be lost yet, so closing needs no question.
    const handlers = registerHandlers({
      beginClosingMainWindow: () => sendCommand('finishClosingMainWindow'),
    })
    // Pictures and selected texts would otherwise follow the pointer like files.
    const preventDragging = (event: DragEvent) => event.preventDefault()
    document.addEventListener('dragstart', preventDragging)
    sendCommand('appReadyToInteract')
    warnWithoutFolderAccess()
    return () => {
      document.removeEventListener('dragstart', preventDragging)
      unregisterHandlers(handlers)
    }
  }, [])

  return (
    <>
      <main className={styles.frame}>
        <WinMenu />
      </main>
      <ModalProgress />
      <InputDialogContainer />
    </>
  )
}
