import type { ProgressState } from '../../stores/useUiOptionsStore'
import { ProgressTrack } from '../progress/ProgressTrack'
import { timeRemaining } from '../progress/timeRemaining'

/** The bar of a progress dialog. It is drawn again only when the work reports progress. */
export function progressContent(progressState: ProgressState | undefined) {
  if (!progressState) return null
  return (
    <div>
      <ProgressTrack value={progressState.value} />
      {timeRemaining(Date.now(), progressState.estimatedFinish)}
    </div>
  )
}
