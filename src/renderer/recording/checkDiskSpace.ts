import { bytesInMb } from '../foundation/constants'
import { showMessageBox } from '../foundation/dialogs/nativeDialogs'
import { invokableCommands } from '../foundation/messages/requestNames'
import { invokeMainThread } from '../foundation/messages/systemRequests'
import { Settings } from '../foundation/settings/Settings'
import type { VerboloProject } from '../model/project/VerboloProject'
import { strings } from '../resources/strings'

const texts = strings.minDiskWarning

/** Whether to record: there is room, nobody knows, or the user takes the risk. */
export async function checkDiskSpace(project: VerboloProject): Promise<boolean> {
  const megabytes = Settings.minDiskSpaceMbForRecording
  try {
    const folder = await project.getWritableStorageDirectory()
    if (folder.isErr()) throw folder.error
    const { free } = await invokeMainThread(invokableCommands.checkDiskSpace, folder.value)
    if (free >= megabytes * bytesInMb) return true
  } catch (error) {
    console.error('Error checking for available disk space', error)
    return true
  }
  const { response } = await showMessageBox({
    type: 'warning',
    title: texts.warningTitle,
    message: texts.warningMessage(megabytes),
    buttons: [texts.continueAnyway, strings.cancel],
    cancelId: 1,
  })
  return response === 0
}
