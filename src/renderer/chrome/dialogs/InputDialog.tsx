import { type ReactNode, useState } from 'react'
import { zIndex } from '../../foundation/interfaceConstants'
import {
  type DialogContainerState,
  onCancelInputDialog,
  onCloseInputDialog,
} from '../../foundation/inWindowDialogs'
import { strings } from '../../resources/strings'
import type { ProgressState } from '../../stores/useUiOptionsStore'
import { DarkModalWithBoundary } from '../DarkModalWithBoundary'
import { DialogButton } from './DialogButton'

export type RenderDialogContent = (
  currentValue: string,
  setValue: (value: string) => void,
  progressState: ProgressState,
) => ReactNode

/** What the dialog slot holds. Every field that is left out has its own default. */
export interface DialogRecord extends Partial<DialogContainerState> {
  renderDialogContent?: RenderDialogContent
}

const defaultModalWidth = 448

/** The body of the one dialog that the dialog service shows. */
export function InputDialog({
  dialog,
  progressState,
}: {
  dialog: DialogRecord
  progressState: ProgressState
}) {
  const {
    initialValue = '',
    okButtonText = strings.ok,
    allowCancel = true,
    infoButton,
    buttonOptions,
  } = dialog
  const isPlainInfo = dialog.dialogType === 'info' && buttonOptions === undefined
  const allowEmpty = dialog.allowEmpty ?? isPlainInfo
  const [value, setValue] = useState(initialValue)
  const confirm = () => onCloseInputDialog(value, allowEmpty)

  const cancelAndOk = [
    allowCancel && <DialogButton key="cancel" text={strings.cancel} onClick={onCancelInputDialog} />,
    <DialogButton
      key="ok"
      text={okButtonText}
      textColor="yellow"
      isDisabled={value === '' && !allowEmpty}
      onClick={confirm}
    />,
  ].filter(Boolean)
  const ownButtons = buttonOptions?.map(({ id, text, textColor }) => (
    <DialogButton key={id} text={text} textColor={textColor} onClick={() => onCloseInputDialog(id, true)} />
  ))

  const buttonRow = {
    buttons: ownButtons ?? cancelAndOk,
    infoButton: infoButton && <DialogButton text={infoButton.text} onClick={infoButton.callback} />,
  }

  return (
    <DarkModalWithBoundary
      title={dialog.title}
      subtitle={dialog.subtitle}
      width={dialog.width ?? defaultModalWidth}
      zIndex={zIndex.modalInput}
      padBody={dialog.padBody}
      {...(dialog.disableButtons ? undefined : buttonRow)}
      onEnterKey={confirm}
      onEscapeKey={onCancelInputDialog}
    >
      {dialog.renderDialogContent?.(value, setValue, progressState)}
    </DarkModalWithBoundary>
  )
}
