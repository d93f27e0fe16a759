import { useId, useState } from 'react'
import { StyledCheckbox } from '../../chrome/controls/StyledCheckbox'
import { DarkModalWithBoundary } from '../../chrome/dialogs/DarkModalWithBoundary'
import { DialogButton } from '../../chrome/dialogs/DialogButton'
import { extname, getFileNameWithoutExtension } from '../../foundation/system/files'
import { palette } from '../../resources/palette'
import { strings } from '../../resources/strings'
import styles from './ExportCompleteModal.module.css'

interface ExportCompleteModalProps {
  filePath: string
  onReveal: (doNotShowAgain: boolean) => void
  onClose: (doNotShowAgain: boolean) => void
}

const texts = strings.exportToFile.exportCompleteModal
const { backgroundColor, borderColor } = palette.createPanel.filterPanel.checkBox

export function ExportCompleteModal({ filePath, onReveal, onClose }: ExportCompleteModalProps) {
  const [doNotShowAgain, setDoNotShowAgain] = useState(false)
  const checkboxId = useId()
  const reveal = () => onReveal(doNotShowAgain)
  const close = () => onClose(doNotShowAgain)
  return (
    <DarkModalWithBoundary
      width={520}
      title={texts.title}
      subtitle={`Exported ${getFileNameWithoutExtension(filePath)} as ${extname(filePath)}`}
      infoButton={
        <span className={styles.choice}>
          <StyledCheckbox
            sharedId={checkboxId}
            isChecked={doNotShowAgain}
            onChange={() => setDoNotShowAgain(!doNotShowAgain)}
            backgroundColor={backgroundColor}
            borderColor={borderColor}
          />
          <label htmlFor={checkboxId}>{texts.dontShowAgain}</label>
        </span>
      }
      buttons={[
        <DialogButton key="reveal" text={texts.openFileLocation} onClick={reveal} />,
        <DialogButton key="close" text={strings.close} textColor="yellow" onClick={close} />,
      ]}
      onEnterKey={reveal}
      onEscapeKey={close}
    />
  )
}
