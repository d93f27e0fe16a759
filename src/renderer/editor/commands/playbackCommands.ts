import { type CommandHandlers, sendLocalCommand } from '../../foundation/commands/commandBus'
import type { ProjectEditor } from '../ProjectEditor'
import { thenPause } from './thenPause'

export function createPlaybackCommands(editor: ProjectEditor): CommandHandlers {
  const { playback } = editor
  return {
    play: () => playback.play(),
    pause: () => playback.pause(),
    togglePlayPause: () => playback.togglePlayPause(),
    seek: (_event, time, clearSelection) => playback.seek(time, clearSelection),
    jumpToStart: () => sendLocalCommand('seek', 0, true),
    jumpToEnd: () => sendLocalCommand('seek', editor.project.durationEditTime, true),
    jumpToPreviousEdit: () => playback.jumpToEdit('previous'),
    jumpToNextEdit: () => playback.jumpToEdit('next'),
    ...thenPause(editor, {
      setOutputDevice: (_event, index) => playback.setOutputDevice(index),
    }),
  }
}
