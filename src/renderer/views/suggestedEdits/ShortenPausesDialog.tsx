import { useState } from 'react'
import { DarkModalWithBoundary } from '../../chrome/dialogs/DarkModalWithBoundary'
import { DarkNumberInput } from '../../chrome/dialogs/DarkTextInput'
import { DialogButton } from '../../chrome/dialogs/DialogButton'
import { LineDrawing } from '../../chrome/pictures/LineDrawing'
import { sendLocalCommand } from '../../foundation/commands/commandBus'
import { Settings } from '../../foundation/settings/Settings'
import { strings } from '../../resources/strings'
import { runWithProgress } from '../../stores/progressRequests'
import { closeShortenPausesDialog, useUiOptionsStore } from '../../stores/useUiOptionsStore'
import { changePauseField, readPauseFields } from './pauseFields'
import styles from './suggestedEdits.module.css'

const texts = strings.shortenPausesDialog

export function ShortenPausesDialogContainer() {
  return useUiOptionsStore(state => state.showShortenPausesDialog) && <ShortenPausesDialog />
}

function ShortenPausesDialog() {
  const { upperBound, pauseDuration } = Settings.shortenPausesDefaults
  const [fields, setFields] = useState({
    upperBound: String(upperBound),
    pauseDuration: String(pauseDuration),
  })
  /** What they held before the typing began in the focused one. */
  const [oldFields, setOldFields] = useState<typeof fields>()
  const seconds = readPauseFields(fields)
  const submit = () => {
    if (!seconds) return
    closeShortenPausesDialog()
    Settings.shortenPausesDefaults = seconds
    void runWithProgress(texts.progressTitle, () =>
      sendLocalCommand('shortenPauses', seconds.upperBound, seconds.pauseDuration),
    )
  }
  const change = (name: keyof typeof fields, typed: string) => {
    const before = oldFields ?? fields
    setOldFields(before)
    setFields(changePauseField(before, name, typed))
  }
  const field = (name: keyof typeof fields, label: string) => (
    // biome-ignore lint/a11y/noLabelWithoutControl: the field is inside.
    <label className={styles.pauseField}>
      {label}
      <DarkNumberInput
        min={0}
        step={0.1}
        autoFocus={name === 'upperBound'}
        value={fields[name]}
        // The window may be left and come back to while one types.
        onFocus={event => oldFields ?? event.currentTarget.select()}
        onBlur={({ target }) => target === document.activeElement || setOldFields(undefined)}
        onChange={event => change(name, event.currentTarget.value)}
      />
      {texts.seconds}
    </label>
  )
  return (
    <DarkModalWithBoundary
      width="32rem"
      title={texts.title}
      buttons={[
        <DialogButton key="cancel" text={strings.cancel} onClick={closeShortenPausesDialog} />,
        <DialogButton key="ok" text={strings.ok} textColor="yellow" isDisabled={!seconds} onClick={submit} />,
      ]}
      onEnterKey={submit}
      onEscapeKey={closeShortenPausesDialog}
    >
      <div className={styles.pauseRow}>
        {field('upperBound', texts.greaterThan)}
        <LineDrawing width={44} height={18} path="M4 9h36m-6-6 6 6-6 6" />
        {field('pauseDuration', texts.to)}
      </div>
    </DarkModalWithBoundary>
  )
}
