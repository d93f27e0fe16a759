import { type CommandHandlers, sendCommand } from '../../foundation/commands/commandBus'
import type { Settings } from '../../foundation/settings/Settings'
import { processCommandLine } from '../files/processCommandLine'
import type { ProjectEditor } from '../ProjectEditor'

export function createFileCommands(editor: ProjectEditor): CommandHandlers {
  const { lifecycle, saving, fileCommandHandler: files } = editor
  return {
    newProject: () => lifecycle.loadNewProject(),
    promptOpenFile: () => files.promptOpenFile(),
    openFile: (_event, path: string) => files.openProject(path),
    saveFile: () => saving.saveOrSaveAs(),
    saveAsFile: () => saving.saveAs(),
    importFile: () => files.promptImportFile(),
    importFileForScene(_event, startSeconds: number) {
      const { project } = editor
      const scene = project.transcriptModel.sectionsModel.getSectionAtTime(project.editIndex(startSeconds))
      return files.promptImportFile(scene?.startTime)
    },
    loadVstFromFile: () => files.loadVstFromFile(),
    loadVstFromFileAtIndex: (_event, index: number) => files.loadVstFromFile(index),
    sendCommandLineArguments: (_event, args: string[]) => processCommandLine(editor, args),

    async settingChanged(_event, name: keyof typeof Settings) {
      if (name === 'temporaryRecordingDirectory') await files.followRecordingsFolder()
      if (name === 'isEnding') await editor.autoSaver.backUpNow()
    },
    async beginClosingMainWindow() {
      if (!(await lifecycle.onBeforeUnload())) return
      console.info('Sending finishClosingMainWindow command')
      sendCommand('finishClosingMainWindow')
    },
    async tryQuitAndUpdate() {
      if (await lifecycle.prepareToQuit()) sendCommand('quitAndUpdate')
    },
  }
}
