import { useLayoutEffect, useRef } from 'react'
import { useStore } from 'zustand'
import { dialogSlot, mountDialogHost } from '../../foundation/dialogs/inWindowDialogs'
import { useUiOptionsStore } from '../../stores/useUiOptionsStore'
import { followDialogProgress } from './followDialogProgress'
import { InputDialog } from './InputDialog'

/** Draws the dialogs of the dialog service. Mounted once, after all other modals. */
export function InputDialogContainer() {
  const dialog = useStore(dialogSlot)
  const progressState = useUiOptionsStore(state => state.progressState.inputDialog)
  const host = useRef<ReturnType<typeof mountDialogHost>>(null)

  useLayoutEffect(() => {
    host.current = mountDialogHost()
    return host.current.unmount
  }, [])
  useLayoutEffect(followDialogProgress, [])
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs whenever another dialog, or none, was drawn.
  useLayoutEffect(() => host.current?.wasDrawn(), [dialog])

  if (!dialog.show) return null
  return <InputDialog key={dialog.requestNumber} dialog={dialog} progressState={progressState} />
}
