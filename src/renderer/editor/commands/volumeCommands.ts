import type { CommandHandlers } from '../../foundation/commands/commandBus'
import { addVolumeKeyframe, deleteVolumeKeyframe } from '../edits/volumeKeyframes'
import type { ProjectEditor } from '../ProjectEditor'

/** What the context menus of the volume line send. */
export function createVolumeCommands(editor: ProjectEditor): CommandHandlers {
  return {
    addVolumeKeyframeConfirmed: (_event, time) => addVolumeKeyframe(editor.project, time),
    modifyVolumeKeyframeConfirmed: (_event, time, edit) => deleteVolumeKeyframe(editor.project, time, edit),
  }
}
