import type { MessageBoxOptions } from '../../../shell/Shell'
import { abortMessageBox, showMessageBox } from '../../foundation/dialogs/nativeDialogs'
import { basename, dirname, getFileNameWithoutExtension } from '../../foundation/system/files'
import { strings } from '../../resources/strings'
import { getUiOptionsState, getWorkProgress } from '../../stores/useUiOptionsStore'

export function getSavePromptOptions(isQuitting: boolean): MessageBoxOptions {
  const [title, message, save, discard] = isQuitting
    ? [
        strings.warnQuitUnsavedWorkTitle,
        strings.warnQuitUnsavedWorkMessage,
        strings.warnQuitUnsavedButtonSave,
        strings.warnQuitUnsavedButtonDontSave,
      ]
    : [
        strings.warnSaveProjectTitle,
        strings.warnSaveProjectMessage,
        strings.warnSaveProjectButtonSave,
        strings.warnSaveProjectButtonDontSave,
      ]
  const buttons = [strings.warnSaveProjectButtonCancel, save, discard]
  return { type: 'question', title, message, buttons, defaultId: 1, cancelId: 0 }
}

export async function promptSaveCurrentProject(isQuitting: boolean) {
  abortMessageBox()
  const { response } = await showMessageBox(getSavePromptOptions(isQuitting))
  return (['cancel', 'save', 'discard'] as const)[response] ?? 'cancel'
}

/** True when the user gives up the export, import or other work that they have been waiting for, or the recording. */
export async function promptStopWork(isQuitting: boolean, isRecording: boolean): Promise<boolean> {
  const { title, messageOnQuit, quitButton, messageOnOpen, stopButton } = strings.warnStopWork
  const { message } = getWorkProgress(getUiOptionsState())
  const { response } = await showMessageBox({
    type: 'question',
    title,
    message: isQuitting ? messageOnQuit : messageOnOpen,
    detail: (isRecording ? strings.recordingLabel : message) ?? undefined,
    buttons: [strings.cancel, isQuitting ? quitButton : stopButton],
    defaultId: 0,
    cancelId: 0,
  })
  if (response !== 1) return false
  // It may be a question of that work, which would wait for the answer.
  abortMessageBox()
  return true
}

/** True when the window is to stay open for the update. */
export async function promptWaitForUpdate(): Promise<boolean> {
  abortMessageBox()
  const { response } = await showMessageBox({
    type: 'question',
    title: strings.verboloIsUpdating,
    message: strings.updateInProgressDialog,
    buttons: [strings.finishUpdate, strings.postponeUpdate],
    defaultId: 0,
    cancelId: 0,
  })
  return response === 0
}

/** True to replace the file, or to write into the folder. */
export async function warnOverwrite(path: string): Promise<boolean> {
  const { response } = await showMessageBox({
    type: 'warning',
    message: strings.overwriteDialog.message(getFileNameWithoutExtension(path)),
    detail: strings.overwriteDialog.detail(basename(dirname(path))),
    buttons: [strings.replace, strings.cancel],
    defaultId: 1,
    cancelId: 1,
  })
  return response === 0
}
