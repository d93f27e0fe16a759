import type { Seconds } from '../../../engine/times'
import { sendLocalCommand } from '../../foundation/commands/commandBus'
import { setIsRecordingFlyoutOpen } from '../../stores/useUiOptionsStore'

export function startRecordingAndCloseRecordingFlyout(seconds: Seconds): void {
  sendLocalCommand('record', seconds)
  setIsRecordingFlyoutOpen(false)
}
