import { DarkModalWithBoundary } from '../../chrome/dialogs/DarkModalWithBoundary'
import { DialogButton } from '../../chrome/dialogs/DialogButton'
import { zIndex } from '../../foundation/screen/interfaceConstants'
import { strings } from '../../resources/strings'

interface ImportPronunciationsModalProps {
  onReplace: () => void
  onMerge: () => void
  onCancel: () => void
}

const texts = strings.generateScript.pronunciations

export function ImportPronunciationsModal({ onReplace, onMerge, onCancel }: ImportPronunciationsModalProps) {
  return (
    <DarkModalWithBoundary
      width={436}
      zIndex={zIndex.modalInput}
      aria-label={texts.importChoiceTitle}
      headerItems={[texts.importChoiceTitle]}
      subtitle={texts.importChoiceMessage}
      infoButton={<DialogButton text={texts.replace} onClick={onReplace} />}
      buttons={[
        <DialogButton key="cancel" text={strings.cancel} onClick={onCancel} />,
        <DialogButton key="merge" text={texts.merge} textColor="yellow" onClick={onMerge} />,
      ]}
      onEnterKey={onMerge}
      onEscapeKey={onCancel}
    />
  )
}
