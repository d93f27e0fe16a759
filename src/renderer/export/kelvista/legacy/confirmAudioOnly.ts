import { showMessageBox } from '../../../foundation/dialogs/nativeDialogs'
import { strings } from '../../../resources/strings'

/** For a project with video, and a video editor that is too old to take it. */
export async function confirmAudioOnly(message: string, detail: string, goOn: string): Promise<boolean> {
  const buttons = [strings.cancel, goOn]
  const { response } = await showMessageBox({ message, detail, buttons, cancelId: 0, defaultId: 1 })
  return buttons[response] === goOn
}
