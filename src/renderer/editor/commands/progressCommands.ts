import type { CommandHandlers } from '../../foundation/commands/commandBus'
import { failProgress, updateProgress } from '../../stores/progressRequests'
import { resetProgressState } from '../../stores/useUiOptionsStore'

/** How the main process shows the progress of its own work. */
export const progressCommands: CommandHandlers = {
  updateProgress: (_event, options) => updateProgress(options),
  resetProgress: (_event, type) => resetProgressState(type),
  failProgress: (_event, type, message) => failProgress(type, message),
}
