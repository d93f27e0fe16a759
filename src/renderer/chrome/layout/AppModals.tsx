import { memo } from 'react'
import { DebugOverlay } from '../../views/debug/DebugOverlay'
import { RecordingCountdown } from '../../views/recording/RecordingCountdown'
import { ShortenPausesDialogContainer } from '../../views/suggestedEdits/ShortenPausesDialog'
import { SignInGate } from '../account/SignInGate'
import { InputDialogContainer } from '../dialogs/InputDialogContainer'
import { ModalProgress } from '../progress/ModalProgress'
import { ExclusiveModal } from './ExclusiveModal'

/** All that covers the editor. Of two on the same layer the later one lies on top. */
export const AppModals = memo(function AppModals() {
  return (
    <>
      <DebugOverlay />
      <ModalProgress />
      <SignInGate />
      <ShortenPausesDialogContainer />
      <ExclusiveModal />
      <RecordingCountdown />
      <InputDialogContainer />
    </>
  )
})
