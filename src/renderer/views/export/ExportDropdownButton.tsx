import { CommandButton } from '../../chrome/controls/CommandButton'
import { classNames, zIndex } from '../../foundation/screen/interfaceConstants'
import { strings } from '../../resources/strings'
import { useCommandEnabledStates } from '../../stores/useCommandEnabledStates'
import { SimpleButton } from '../../stylekit/SimpleButton'
import { useHeaderPopup } from '../controls/useHeaderPopup'
import { KelvistaPicture } from '../kelvista/kelvistaPictures'
import styles from './ExportDropdownButton.module.css'
import { ExportPicture, ExportToFilePicture } from './exportPictures'

const texts = strings.exportUi
const { exportButton, exportAudioButton } = classNames.testClasses.export

/** The button at the right end of the header, with its menu of the ways to export. */
export function ExportDropdownButton() {
  const isEnabled = useCommandEnabledStates(state => state.commandEnabledStates.exportAudio === 'enabled')
  const { control, isOpen, toggle, close } = useHeaderPopup()

  return (
    <div ref={control} className={styles.control}>
      <SimpleButton
        buttonType="dark"
        className={`${styles.button} ${exportButton}`}
        isDisabled={!isEnabled}
        aria-haspopup={true}
        aria-expanded={isOpen}
        onClick={toggle}
      >
        <ExportPicture />
        {texts.export}
      </SimpleButton>
      {isOpen && <ExportDropdown onClick={close} />}
    </div>
  )
}

function ExportDropdown({ onClick }: { onClick: () => void }) {
  return (
    // biome-ignore lint/a11y: it only hears the clicks of its buttons, after they have done their work.
    <div className={styles.menu} style={{ zIndex: zIndex.exportDropdown }} onClick={onClick}>
      <CommandButton command="promptExportAudio" className={exportAudioButton}>
        <ExportToFilePicture />
        {texts.exportToFile}
      </CommandButton>
      <CommandButton command="showKelvistaExportOptions">
        <KelvistaPicture />
        {texts.exportToKelvista}
      </CommandButton>
    </div>
  )
}
