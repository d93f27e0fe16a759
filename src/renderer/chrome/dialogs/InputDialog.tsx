/*
 * Renders the dialog that the service's state describes: a body chosen by the dialog's type, and
 * either the dialog's own buttons or Cancel and OK. The entered value lives here and is passed on
 * to the service with every change. OK and Enter close the dialog with that value; Cancel and
 * Escape share one cancel function.
 */
import { useState } from 'react'
import {
  type DialogContainerState,
  keepDialogValue,
  onCancelInputDialog,
  onCloseInputDialog,
} from '../../foundation/dialogs/inWindowDialogs'
import { zIndex } from '../../foundation/screen/interfaceConstants'
import { strings } from '../../resources/strings'
import type { ProgressState } from '../../stores/useUiOptionsStore'
import { DarkModalWithBoundary } from './DarkModalWithBoundary'
import { DialogButton } from './DialogButton'
import { dialogContents } from './dialogContents'

const defaultModalWidth = 448

/** The body of the one dialog that the dialog service shows. */
export function InputDialog({
  dialog,
  progressState,
}: {
  dialog: DialogContainerState
  progressState: ProgressState
}) {
  const { allowEmpty, infoButton } = dialog
  // Taken once, on mounting: if the same instance were given another dialog, the old value would
  // stay.
  const [value, setValue] = useState(dialog.initialValue)
  const changeValue = (newValue: string) => {
    setValue(newValue)
    keepDialogValue(newValue)
  }
  // Enter gets here even while OK is disabled for an empty value, and allowEmpty goes along with
  // the value.
  const confirm = () => onCloseInputDialog(value, allowEmpty)

  // Without Cancel the first entry is false. It has to be filtered out, or the panel would wrap it
  // in an empty element.
  const cancelAndOk = [
    dialog.allowCancel && <DialogButton key="cancel" text={strings.cancel} onClick={onCancelInputDialog} />,
    <DialogButton
      key="ok"
      text={dialog.okButtonText}
      textColor="yellow"
      isDisabled={value === '' && !allowEmpty}
      onClick={confirm}
    />,
  ].filter(Boolean)
  // These close with their id as the result in place of the entered value. An empty list still
  // replaces Cancel and OK.
  const ownButtons = dialog.buttonOptions?.map(({ id, text, textColor }) => (
    <DialogButton key={id} text={text} textColor={textColor} onClick={() => onCloseInputDialog(id, true)} />
  ))

  // With disableButtons nothing of this is passed and the panel leaves out the row, but Enter and
  // Escape keep working.
  const buttonRow = {
    buttons: ownButtons ?? cancelAndOk,
    infoButton: infoButton && <DialogButton text={infoButton.text} onClick={infoButton.callback} />,
  }

  return (
    <DarkModalWithBoundary
      title={dialog.title}
      aria-label={dialog.label}
      subtitle={dialog.subtitle}
      width={dialog.width ?? defaultModalWidth}
      zIndex={zIndex.modalInput}
      padBody={dialog.padBody}
      {...(dialog.disableButtons ? undefined : buttonRow)}
      onEnterKey={confirm}
      onEscapeKey={onCancelInputDialog}
    >
      {dialogContents[dialog.dialogType]?.({ dialog, value, setValue: changeValue, progressState })}
    </DarkModalWithBoundary>
  )
}
