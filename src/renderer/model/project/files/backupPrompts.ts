import { showMessageBox } from '../../../foundation/dialogs/nativeDialogs'
import { strings } from '../../../resources/strings'

/** A box that was closed has chosen nothing: it neither opens, deletes nor forgets a backup. */
const CLOSED = -1

/** Kept apart from the sentence around it, whose direction would mix up an Arabic date. */
const formatTime = (time: number) => `\u2068${new Date(time).toLocaleString()}\u2069`

export async function promptOpenBackup(projectName: string, time: number) {
  const { title, message, saved, autoSaved } = strings.autoSaveDialog
  const { response } = await showMessageBox({
    type: 'question',
    title: title(projectName),
    message: message(formatTime(time)),
    buttons: [saved, autoSaved],
    defaultId: 1,
    cancelId: CLOSED,
  })
  return (['saved', 'auto-saved'] as const)[response] ?? 'closed'
}

export async function promptOpenTemporaryBackup(time: number): Promise<'delete' | 'auto-saved' | 'closed'> {
  const { title, message, delete: deleteLabel, autoSaved } = strings.temporaryAutoSaveDialog
  const { response } = await showMessageBox({
    type: 'question',
    title,
    message: message(formatTime(time)),
    buttons: [deleteLabel, autoSaved],
    defaultId: 1,
    cancelId: CLOSED,
  })
  return (['delete', 'auto-saved'] as const)[response] ?? 'closed'
}
