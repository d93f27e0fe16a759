import type { CommandHandler, CommandHandlers } from '../../foundation/commands/commandBus'
import type { ProjectEditor } from '../ProjectEditor'

/** Makes commands stop playback. Each has begun by then, so it still finds the playhead where the user heard it. */
export function thenPause(editor: ProjectEditor, handlers: CommandHandlers): CommandHandlers {
  const withPause =
    (handler: CommandHandler): CommandHandler =>
    (...args) => {
      try {
        return handler(...args)
      } finally {
        editor.playback.pause()
      }
    }
  return Object.fromEntries(
    Object.entries(handlers).map(([name, handler]) => [name, withPause(handler as CommandHandler)]),
  )
}
