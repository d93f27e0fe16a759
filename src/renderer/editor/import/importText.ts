import { textFileExtensions } from '../../foundation/constants'
import { showErrorDialog } from '../../foundation/dialogs/nativeDialogs'
import { getExtension, readFileSafe } from '../../foundation/system/files'
import { insertTextAtPosition } from '../../model/project/edits/insertTextAtPosition'
import { explainFileError } from '../../model/project/files/explainFileError'
import type { VerboloProject } from '../../model/project/VerboloProject'
import { strings } from '../../resources/strings'

export const isTextFile = (path: string) => textFileExtensions.includes(getExtension(path).toLowerCase())

/** As script, behind all that is there. True when the text is in the project; failures have been shown. */
export async function importText(project: VerboloProject, path: string): Promise<boolean> {
  const text = await readFileSafe(path)
  if (text.isErr()) {
    await showErrorDialog(explainFileError(text.error).message, strings.errorMessage.importFileTitle)
    return false
  }
  // Another project was opened in the meantime, which the file wasn't meant for.
  if (project.isDisposed) return false
  const { items } = project.transcript
  const end = { wordIndex: Math.max(0, items.length - 1), letterIndex: items.at(-1)?.displayText.length ?? 0 }
  if (text.value.trim()) insertTextAtPosition(project, end, ` ${text.value}`)
  return true
}
