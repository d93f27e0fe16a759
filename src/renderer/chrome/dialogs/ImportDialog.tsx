/*
 * Lets the user pick one of two ways to import, and tick a box that turns off the setting for
 * showing these options. The pick is held here for display and reported to the owner at once,
 * while the tick goes straight into the settings. The import button only signals the press, so the
 * owner must have kept the mode reported last.
 */
import { useLayoutEffect, useRef, useState } from 'react'
import { Settings } from '../../foundation/settings/Settings'
import { palette } from '../../resources/palette'
import { strings } from '../../resources/strings'
import { SelectionBox } from '../controls/SelectionBox'
import { StyledCheckbox } from '../controls/StyledCheckbox'
import { OneScenePicture, SmartScenesPicture, SparkleGlyph } from '../pictures/importPictures'
import { DialogButton } from './DialogButton'
import styles from './ImportDialog.module.css'

export type ImportMode = 'singleScene' | 'smartScenes'

interface ImportDialogProps {
  /**
   * Read only when the dialog mounts; a later change of this prop doesn't move the choice.
   */
  defaultImportOption: ImportMode
  /**
   * Runs on each click on a choice, even the one already selected, but not for the default on
   * opening.
   */
  onImportOptionChange: (option: ImportMode) => void
  onCancel: () => void
  onImport: () => void
}

const { checkBox } = palette.createPanel.filterPanel
const rememberChoiceId = 'remember-choice'

/** The choice of how to import a file. */
export function ImportDialog({
  defaultImportOption,
  onImportOptionChange,
  onCancel,
  onImport,
}: ImportDialogProps) {
  const [choice, setChoice] = useState(defaultImportOption)
  // The box shows the opposite of the setting: it is ticked when the setting is off.
  const [isRemembered, setIsRemembered] = useState(() => !Settings.showImportOptionsDialog)
  // The selected choice is looked up in here by its aria-pressed attribute to give it the focus.
  const choices = useRef<HTMLDivElement>(null)
  // Enter imports with the current choice, so the focus mustn't begin on the other one.
  useLayoutEffect(() => choices.current?.querySelector<HTMLElement>('[aria-pressed=true]')?.focus(), [])
  const { dialogTitle, buttonText, dontShowAgain, singleScene, smartScenes } = strings.importWorkflow

  const choose = (option: ImportMode) => {
    setChoice(option)
    onImportOptionChange(option)
  }
  // The state still holds its value from before the click, which is just what the setting must
  // become: ticking the empty box stores false, unticking it stores true. This happens at once and
  // doesn't wait for the import, and the cancel button here doesn't take it back.
  const toggleRemembered = () => {
    Settings.showImportOptionsDialog = isRemembered
    setIsRemembered(!isRemembered)
  }

  return (
    <div className={styles.dialog}>
      <h2 className={styles.title}>{dialogTitle}</h2>
      <div ref={choices} className={styles.choices}>
        <SelectionBox
          ImageComponent={OneScenePicture}
          headerText={singleScene.textRow1}
          descriptionText={singleScene.textRow2}
          isSelected={choice === 'singleScene'}
          onClick={() => choose('singleScene')}
        />
        <SelectionBox
          ImageComponent={SmartScenesPicture}
          headerText={smartScenes.textRow1}
          HeaderGlyph={SparkleGlyph}
          descriptionText={smartScenes.textRow2}
          isSelected={choice === 'smartScenes'}
          onClick={() => choose('smartScenes')}
        />
      </div>
      <div className={styles.footer}>
        <StyledCheckbox
          sharedId={rememberChoiceId}
          isChecked={isRemembered}
          onChange={toggleRemembered}
          backgroundColor={checkBox.backgroundColor}
          borderColor={checkBox.borderColor}
        />
        <label htmlFor={rememberChoiceId}>{dontShowAgain}</label>
        <span className={styles.buttons}>
          <DialogButton text={strings.cancel} onClick={onCancel} />
          <DialogButton text={buttonText} textColor="yellow" onClick={onImport} />
        </span>
      </div>
    </div>
  )
}
