import type { EditTime } from '../../../engine/times'
import { applySmartScenes } from '../../ai/scenes/applySmartScenes'
import type { CommandHandlers } from '../../foundation/commands/commandBus'
import type { ProjectEditor } from '../ProjectEditor'

export function createSmartSceneCommands(editor: ProjectEditor): CommandHandlers {
  function apply(sectionStartTime?: EditTime) {
    const { project, languageWork, speechWork } = editor
    if (!languageWork.isBusy && !speechWork.isBusy)
      void applySmartScenes(project, languageWork, sectionStartTime)
  }
  return {
    applySmartScenesForLastSection: () =>
      apply(editor.project.transcriptModel.sectionsModel.sections.at(-1)?.startTime),
    debugGenerateSmartScenesForProject: () => apply(),
  }
}
