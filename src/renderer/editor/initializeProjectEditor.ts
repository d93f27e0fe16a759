import { exitCode } from '../../cli/exitCode'
import { sendCommand } from '../foundation/commands/commandBus'
import { showErrorDialog } from '../foundation/dialogs/nativeDialogs'
import { getAudioContext, getLastSampleRate } from '../foundation/media/audioContext'
import { Settings } from '../foundation/settings/Settings'
import { strings } from '../resources/strings'
import { ProjectEditor } from './ProjectEditor'
import { onProjectModified, refreshProjectStore } from './useProjectStore'

/** Makes the editor with an empty project and fills the project store. Without an editor the application ends. */
export async function initializeProjectEditor(): Promise<void> {
  try {
    console.info('Supported constraints:', navigator.mediaDevices?.getSupportedConstraints())
    const editor = await ProjectEditor.createWithNewProject(
      getAudioContext,
      onProjectModified,
      getLastSampleRate(),
    )
    // Now the window needn't wait for the system's sound, and the first recording won't.
    void navigator.mediaDevices?.enumerateDevices().then(getAudioContext, getAudioContext)
    if (editor.isOk()) return refreshProjectStore({ projectEditor: editor.value })
    console.error('ProjectEditor::createWithNewProject gave error')
  } catch (error) {
    console.error('Error initializing project editor', error)
  }
  const { unexpectedError, unexpectedErrorTitle } = strings.errorMessage
  if (!Settings.headlessMode) await showErrorDialog(unexpectedError, unexpectedErrorTitle)
  sendCommand('exit', exitCode.genericError)
}
