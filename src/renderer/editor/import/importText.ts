import { textFileExtensions } from '../../foundation/constants'
import { showErrorDialog } from '../../foundation/dialogs/nativeDialogs'
import { getExtension, isFile, readDocument } from '../../foundation/system/files'
import { insertTextAtPosition } from '../../model/project/edits/insertTextAtPosition'
import { explainFileError } from '../../model/project/files/explainFileError'
import type { VerboloProject } from '../../model/project/VerboloProject'
import { strings } from '../../resources/strings'

export const isTextFile = (path: string) => textFileExtensions.includes(getExtension(path).toLowerCase())

/** As script, behind all that is there. True when the text is in the project; failures have been shown. */
export async function importText(project: VerboloProject, path: string): Promise<boolean> {
  let text: string
  try {
    // Reading a pipe would wait without end for somebody to write into it.
    if (!(await isFile(path))) throw new Error(strings.errorMessage.readProjectNoAccess)
    text = await readDocument(path)
  } catch (error) {
    await showErrorDialog(explainFileError(error).message, strings.errorMessage.importFileTitle)
    return false
  }
  // Another project was opened in the meantime, which the file wasn't meant for.
  if (project.isDisposed) return false
  if (text.trim()) addScript(project, text)
  return true
}

function addScript(project: VerboloProject, text: string): void {
  const { items } = project.transcript
  const scene = project.transcriptModel.sectionsModel.sections.at(-1)
  // Typed words that follow a recording in its paragraph become a correction of what it says.
  if (scene && !scene.ttsData && scene.paragraphs.at(-1)?.some(item => !item.scriptOnly)) {
    project.wordEdits.appendTextAsSection(scene.startTime, text.trim())
  } else {
    const wordIndex = Math.max(0, items.length - 1)
    const letterIndex = items.at(-1)?.displayText.length ?? 0
    insertTextAtPosition(project, { wordIndex, letterIndex }, ` ${text}`)
  }
}
