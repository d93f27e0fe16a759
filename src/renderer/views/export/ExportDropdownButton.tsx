import { type KeyboardEvent, useRef, useState } from 'react'
import { CommandButton } from '../../chrome/controls/CommandButton'
import { useClickOutsideHandler } from '../../chrome/controls/useClickOutsideHandler'
import { zIndex } from '../../foundation/screen/interfaceConstants'
import { strings } from '../../resources/strings'
import { useCommandEnabledStates } from '../../stores/useCommandEnabledStates'
import { SimpleButton } from '../../stylekit/SimpleButton'
import { KelvistaPicture } from '../kelvista/kelvistaPictures'
import styles from './ExportDropdownButton.module.css'
import { ExportPicture, ExportToFilePicture } from './exportPictures'

const texts = strings.exportUi
const noArguments: unknown[] = []

/** The button at the right end of the header, with its menu of the ways to export. */
export function ExportDropdownButton() {
  const isEnabled = useCommandEnabledStates(state => state.commandEnabledStates.exportAudio === 'enabled')
  const [isOpen, setIsOpen] = useState(false)
  const control = useRef<HTMLDivElement>(null)
  const close = () => setIsOpen(false)
  useClickOutsideHandler(control, close, isOpen)

  const closeOnEscape = (event: KeyboardEvent) => {
    if (event.key !== 'Escape' || !isOpen) return
    event.stopPropagation()
    close()
    control.current?.querySelector('button')?.focus()
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only hears the keys of its buttons.
    <div ref={control} className={styles.control} onKeyDown={closeOnEscape}>
      <SimpleButton
        buttonType="dark"
        className={styles.button}
        isDisabled={!isEnabled}
        aria-haspopup={true}
        aria-expanded={isOpen}
        onClick={() => setIsOpen(!isOpen)}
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
      <CommandButton command="promptExportAudio" commandArguments={noArguments}>
        <ExportToFilePicture />
        {texts.exportToFile}
      </CommandButton>
      <CommandButton command="showKelvistaExportOptions" commandArguments={noArguments}>
        <KelvistaPicture />
        {texts.exportToKelvista}
      </CommandButton>
    </div>
  )
}
