import { useState } from 'react'
import { DarkModalWithBoundary } from '../../chrome/dialogs/DarkModalWithBoundary'
import { DialogButton } from '../../chrome/dialogs/DialogButton'
import { useProjectStore } from '../../editor/useProjectStore'
import { sendLocalCommand } from '../../foundation/commands/commandBus'
import { strings } from '../../resources/strings'
import { LabeledCheckbox } from '../controls/LabeledCheckbox'

/** The choice of the languages to write captions in. */
export function ExportCaptionsModal({ onClose }: { onClose: () => void }) {
  const language = useProjectStore(state => state.projectLanguage)
  const [isChosen, setIsChosen] = useState(true)
  const beginExport = () => {
    if (!isChosen) return
    sendLocalCommand('exportCaptions', [language])
    onClose()
  }
  return (
    <DarkModalWithBoundary
      width="24rem"
      title={strings.exportCaptions}
      subtitle={strings.projectLanguageSectionTitle}
      buttons={[
        <DialogButton key="cancel" text={strings.cancel} onClick={onClose} />,
        <DialogButton
          key="export"
          text={strings.file.export}
          textColor="yellow"
          isDisabled={!isChosen}
          onClick={beginExport}
        />,
      ]}
      onEnterKey={beginExport}
      onEscapeKey={onClose}
    >
      <LabeledCheckbox
        label={strings.translationLanguageDisplayStrings[language] ?? language}
        isChecked={isChosen}
        onChange={setIsChosen}
      />
    </DarkModalWithBoundary>
  )
}
