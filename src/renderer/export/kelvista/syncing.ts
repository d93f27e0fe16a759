// What the syncs of both generations of the protocol share.
import type { Result } from 'neverthrow'
import { updateProgress } from '../../stores/progressRequests'

/** Why the files of a linked project weren't brought up to date. */
export type SyncError =
  | 'failedToSavePayloadFile'
  | 'failedToSaveEditList'
  | 'failedToWriteMediaFile'
  | 'failedToUpdateSessionMap'
  | 'projectLocationChangedDuringSync'

export type Synced = Result<void, SyncError>

/** The sync button shows it. */
export const reportSyncProgress = (percent: number) =>
  updateProgress({ progressType: 'kelvistaSync', value: percent, isVisible: true })
