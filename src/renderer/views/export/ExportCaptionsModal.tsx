import { type ReactNode, useState } from 'react'
import { DarkModalWithBoundary } from '../../chrome/dialogs/DarkModalWithBoundary'
import { DialogButton } from '../../chrome/dialogs/DialogButton'
import { useProjectStore } from '../../editor/useProjectStore'
import { sendLocalCommand } from '../../foundation/commands/commandBus'
import { strings } from '../../resources/strings'
import { LabeledCheckbox } from '../controls/LabeledCheckbox'
import styles from './ExportCaptionsModal.module.css'

const languageNames = strings.translationLanguageDisplayStrings

/** The choice of the languages to write captions in. */
export function ExportCaptionsModal({ onClose }: { onClose: () => void }) {
  const projectLanguage = useProjectStore(state => state.projectLanguage)
  const [chosen, setChosen] = useState([projectLanguage])
  const beginExport = () => {
    if (chosen.length === 0) return
    sendLocalCommand('exportCaptions', chosen)
    onClose()
  }
  const toCheckbox = (code: string) => (
    <LabeledCheckbox
      key={code}
      label={languageNames[code] ?? code}
      isChecked={chosen.includes(code)}
      onChange={isChecked =>
        setChosen(isChecked ? [...chosen, code] : chosen.filter(other => other !== code))
      }
    />
  )
  return (
    <DarkModalWithBoundary
      width="24rem"
      title={strings.exportCaptions}
      buttons={[
        <DialogButton key="cancel" text={strings.cancel} onClick={onClose} />,
        <DialogButton
          key="export"
          text={strings.file.export}
          textColor="yellow"
          isDisabled={chosen.length === 0}
          onClick={beginExport}
        />,
      ]}
      onEnterKey={beginExport}
      onEscapeKey={onClose}
    >
      <Languages title={strings.projectLanguageSectionTitle}>{toCheckbox(projectLanguage)}</Languages>
      <Languages title={strings.translateCaptionsSectionTitle}>
        {Object.keys(languageNames)
          .filter(code => code !== projectLanguage)
          .map(toCheckbox)}
      </Languages>
    </DarkModalWithBoundary>
  )
}

const Languages = ({ title, children }: { title: string; children: ReactNode }) => (
  <fieldset className={styles.languages}>
    <legend>{title}</legend>
    {children}
  </fieldset>
)
