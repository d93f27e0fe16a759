import { InputDialogContainer } from '../chrome/dialogs/InputDialogContainer'
import { ModalProgress } from '../chrome/progress/ModalProgress'
import { ApplicationControls } from './ApplicationControls'
import { DialogExamples } from './DialogExamples'
import styles from './Gallery.module.css'
import { KitTheme } from './KitTheme'

/** Every control of the application in every state, for a look at them side by side and for tests. */
export function Gallery() {
  return (
    <>
      <main className={styles.gallery}>
        <DialogExamples />
        <ApplicationControls />
        <div className={styles.themes}>
          <KitTheme themeName="dawn" />
          <KitTheme themeName="dusk" />
          <KitTheme themeName="light" />
          <KitTheme themeName="dark" />
        </div>
      </main>
      <ModalProgress />
      <InputDialogContainer />
    </>
  )
}
