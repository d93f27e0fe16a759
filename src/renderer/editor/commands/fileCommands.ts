import { type CommandHandlers, sendCommand } from '../../foundation/commands/commandBus'
import { processCommandLine } from '../files/processCommandLine'
import type { ProjectEditor } from '../ProjectEditor'

export function createFileCommands(editor: ProjectEditor): CommandHandlers {
  const { lifecycle, saving, fileCommandHandler: files } = editor
  return {
    newProject: () => lifecycle.loadNewProject(),
    promptOpenFile: () => files.promptOpenFile(),
    openFile: (_event, path) => files.openProject(path),
    saveFile: () => saving.saveOrSaveAs(),
    saveAsFile: () => saving.saveAs(),
    importFile: () => files.promptImportFile(),
    importFileForScene(_event, startSeconds) {
      const { project } = editor
      const scene = project.transcriptModel.sectionsModel.getSectionAtTime(project.editIndex(startSeconds))
      return files.promptImportFile(scene?.startTime)
    },
    loadVstFromFile: () => files.loadVstFromFile(),
    loadVstFromFileAtIndex: (_event, index) => files.loadVstFromFile(index),
    sendCommandLineArguments: (_event, args) => processCommandLine(editor, args),

    async settingChanged(_event, name) {
      if (name === 'temporaryRecordingDirectory') await files.followRecordingsFolder()
      if (name === 'isEnding') await editor.autoSaver.backUpNow()
    },
    async beginClosingMainWindow() {
      if (!(await lifecycle.onBeforeUnload())) return
      console.info('Sending finishClosingMainWindow command')
      sendCommand('finishClosingMainWindow', lifecycle.finishedProject)
    },
    async tryQuitAndUpdate() {
      if (await lifecycle.prepareToQuit()) sendCommand('quitAndUpdate')
    },
  }
}
