import { dialogSlot, onCloseInputDialog, onFailInputDialog } from '../../foundation/dialogs/inWindowDialogs'
import { useUiOptionsStore } from '../../stores/useUiOptionsStore'

function settleFinishedDialog(): void {
  const { show, dialogType, isClosedByCaller } = dialogSlot.getState()
  if (!show || dialogType !== 'progress' || isClosedByCaller) return
  const { didFail, errorMessage, value } = useUiOptionsStore.getState().progressState.inputDialog
  if (didFail) onFailInputDialog(errorMessage)
  else if (value !== null && value >= 100) onCloseInputDialog('progress-complete', true)
}

/**
 * Closes a progress dialog with its work. It looks at every single state: a failure is reset at once, and a
 * component that is drawn a moment later would never see it.
 */
export function followDialogProgress(): () => void {
  const stopFollowing = [
    useUiOptionsStore.subscribe(settleFinishedDialog),
    dialogSlot.subscribe(settleFinishedDialog),
  ]
  settleFinishedDialog()
  return () => {
    for (const stop of stopFollowing) stop()
  }
}
