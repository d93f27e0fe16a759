import { sendLocalCommand } from '../../foundation/commands/commandBus'
import { setIsRecordingFlyoutOpen } from '../../stores/useUiOptionsStore'

export function startRecordingAndCloseRecordingFlyout(seconds: number): void {
  sendLocalCommand('record', seconds)
  setIsRecordingFlyoutOpen(false)
}
