import { ProgressTrack } from '../progress/ProgressTrack'
import { timeRemaining } from '../progress/timeRemaining'
import type { DialogContentProps } from './dialogContents'

/** The bar of a progress dialog. It is drawn again only when the work reports progress. */
export function progressContent({ dialog, progressState }: DialogContentProps) {
  return (
    <div>
      <ProgressTrack value={progressState.value} aria-label={dialog.title} />
      {timeRemaining(Date.now(), progressState.estimatedFinish)}
    </div>
  )
}
