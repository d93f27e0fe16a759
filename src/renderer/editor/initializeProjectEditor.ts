import { exitCode } from '../../cli/exitCode'
import { sendCommand } from '../foundation/commands/commandBus'
import { showErrorDialog } from '../foundation/dialogs/nativeDialogs'
import { getAudioContext } from '../foundation/media/audioContext'
import { Settings } from '../foundation/settings/Settings'
import { strings } from '../resources/strings'
import { ProjectEditor } from './ProjectEditor'
import { onProjectModified, refreshProjectStore } from './useProjectStore'

/** Makes the editor with an empty project and fills the project store. Without an editor the application ends. */
export async function initializeProjectEditor(): Promise<void> {
  try {
    const audioContext = getAudioContext()
    console.info('Audio context sample rate:', audioContext.sampleRate)
    console.info('Supported constraints:', navigator.mediaDevices?.getSupportedConstraints())
    const editor = await ProjectEditor.createWithNewProject(audioContext, onProjectModified)
    if (editor.isOk()) return refreshProjectStore({ projectEditor: editor.value })
    console.error('ProjectEditor::createWithNewProject gave error')
  } catch (error) {
    console.error('Error initializing project editor', error)
  }
  const { unexpectedError, unexpectedErrorTitle } = strings.errorMessage
  if (!Settings.headlessMode) await showErrorDialog(unexpectedError, unexpectedErrorTitle)
  sendCommand('exit', exitCode.genericError)
}
