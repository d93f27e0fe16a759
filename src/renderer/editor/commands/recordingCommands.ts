import type { CommandHandlers } from '../../foundation/commands/commandBus'
import type { ProjectEditor } from '../ProjectEditor'

export function createRecordingCommands({ recording }: ProjectEditor): CommandHandlers {
  return {
    record: (_event, seconds) => recording.checkPermissionsAndStartRecording(seconds),
    stopRecording: () => recording.stopRecording(),
    toggleRecording: () => recording.toggleRecording(),
  }
}
