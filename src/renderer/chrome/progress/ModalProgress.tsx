/*
 * Shows the progress held in the UI options store as a modal with a progress bar. The store
 * decides whether it is visible, what it says and whether the work can be cancelled; cancelling
 * only sends a command.
 */
import { sendLocalCommand } from '../../foundation/commands/commandBus'
import { zIndex } from '../../foundation/screen/interfaceConstants'
import { strings } from '../../resources/strings'
import { getShownProgress, useUiOptionsStore } from '../../stores/useUiOptionsStore'
import { CommandButton } from '../controls/CommandButton'
import { DarkModalWithBoundary } from '../dialogs/DarkModalWithBoundary'
import { ProgressBar } from './ProgressBar'

const doNothing = () => {}
/**
 * Built once, so each render passes the same array. Its element needs a key because it stands in a
 * list.
 */
const cancelButtons = [
  <CommandButton key="cancel" command="cancel" buttonType="dark">
    {strings.cancel}
  </CommandButton>,
]

/** The modal that long operations share. It is always mounted and shows itself when one asks for it. */
export function ModalProgress() {
  const { isVisible, progressType, message, canCancel, value, estimatedFinish } =
    useUiOptionsStore(getShownProgress)
  // Comes after the store hook, since hooks have to run on every render. Progress of another type
  // shows nothing here.
  if (!isVisible || progressType !== 'modal') return null
  // canCancel governs the button and Escape together, so work that can't be cancelled offers
  // neither.
  return (
    <DarkModalWithBoundary
      title={message ?? ''}
      zIndex={zIndex.modalProgress}
      buttons={canCancel ? cancelButtons : undefined}
      onEscapeKey={canCancel ? () => sendLocalCommand('cancel') : doNothing}
      onEnterKey={doNothing}
    >
      <ProgressBar
        value={value}
        isActive={true}
        estimatedFinish={estimatedFinish}
        aria-label={message ?? undefined}
      />
    </DarkModalWithBoundary>
  )
}
