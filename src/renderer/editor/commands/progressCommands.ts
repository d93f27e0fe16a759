import type { CommandHandlers } from '../../foundation/commands/commandBus'
import { failProgress, updateProgress } from '../../stores/progressRequests'
import { type ProgressState, type ProgressType, resetProgressState } from '../../stores/useUiOptionsStore'

/** How the main process shows the progress of its own work. */
export const progressCommands: CommandHandlers = {
  updateProgress: (_event, options: Partial<ProgressState>) => updateProgress(options),
  resetProgress: (_event, type: ProgressType) => resetProgressState(type),
  failProgress: (_event, type: ProgressType, message?: string) => failProgress(type, message),
}
