import { DarkModalWithBoundary } from '../../chrome/dialogs/DarkModalWithBoundary'
import { DialogButton } from '../../chrome/dialogs/DialogButton'
import { zIndex } from '../../foundation/screen/interfaceConstants'
import { strings } from '../../resources/strings'

interface DuplicatePronunciationModalProps {
  onCancel: () => void
  onDelete: () => void
  onUsePronunciation: () => void
}

const texts = strings.generateScript.pronunciations

export function DuplicatePronunciationModal(props: DuplicatePronunciationModalProps) {
  const { onCancel, onDelete, onUsePronunciation } = props
  return (
    <DarkModalWithBoundary
      width={528}
      zIndex={zIndex.modalInput}
      title={texts.duplicatePronunciationTitle}
      subtitle={texts.duplicatePronunciationMessage}
      infoButton={<DialogButton text={strings.cancel} onClick={onCancel} />}
      buttons={[
        <DialogButton
          key="delete"
          text={texts.deletePronunciationEntry}
          textColor="red"
          onClick={onDelete}
        />,
        <DialogButton
          key="use"
          text={texts.useThisPronunciation}
          textColor="yellow"
          onClick={onUsePronunciation}
        />,
      ]}
      onEnterKey={onUsePronunciation}
      onEscapeKey={onCancel}
    />
  )
}
