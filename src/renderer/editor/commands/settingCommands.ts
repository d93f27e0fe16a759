import type { CommandHandlers } from '../../foundation/commands/commandBus'
import { Settings } from '../../foundation/settings/Settings'
import type { ProjectEditor } from '../ProjectEditor'

export function createSettingCommands(editor: ProjectEditor): CommandHandlers {
  return { settingChanged: (_event, name) => handleSettingChanged(editor, name) }
}

function handleSettingChanged(editor: ProjectEditor, name: keyof typeof Settings): void {
  if (name === 'playMode') editor.playback.pause()
  if (name === 'projectLanguage') adoptLanguage(editor)
}

/** The news comes late, perhaps after another project has opened, so it counts what the setting is now. */
function adoptLanguage({ project }: ProjectEditor): void {
  const language = Settings.projectLanguage
  if (language !== project.metadata.getProjectLanguage()) project.metadata.setProjectLanguage(language)
}
