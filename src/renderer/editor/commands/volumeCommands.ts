import type { CommandHandlers } from '../../foundation/commands/commandBus'
import { addVolumeKeyframe, deleteVolumeKeyframe, type KeyframeDeletion } from '../edits/volumeKeyframes'
import type { ProjectEditor } from '../ProjectEditor'

/** What the context menus of the volume line send. */
export function createVolumeCommands(editor: ProjectEditor): CommandHandlers {
  return {
    addVolumeKeyframeConfirmed: (_event, time: number) => addVolumeKeyframe(editor.project, time),
    modifyVolumeKeyframeConfirmed: (_event, time: number, edit: KeyframeDeletion) =>
      deleteVolumeKeyframe(editor.project, time, edit),
  }
}
