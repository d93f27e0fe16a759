import { verbolo_analytics_default as analytics } from '../../foundation/cloud/verboloAnalytics'
import { textFileExtensions } from '../../foundation/constants'
import { showErrorDialog } from '../../foundation/dialogs/nativeDialogs'
import { Settings } from '../../foundation/settings/Settings'
import { getExtension, readFileSafe } from '../../foundation/system/files'
import { insertTextAtPosition } from '../../model/project/edits/insertTextAtPosition'
import { explainFileError } from '../../model/project/files/explainFileError'
import type { VerboloProject } from '../../model/project/VerboloProject'
import { strings } from '../../resources/strings'
import { setImportStatus } from '../../stores/useUiOptionsStore'

export const isTextFile = (path: string) => textFileExtensions.includes(getExtension(path).toLowerCase())

/** True when the file is in the project; failures have been shown. `source` tells the analytics where it came from. */
export async function importFile(project: VerboloProject, path: string, source: string): Promise<boolean> {
  const { importFileTitle, mediaImportNotAvailable } = strings.errorMessage
  if (!isTextFile(path)) {
    await showErrorDialog(mediaImportNotAvailable, importFileTitle)
    return false
  }
  const before = { isNew: project.isNew(), duration: project.duration }
  setImportStatus(true)
  const text = await readFileSafe(path)
  setImportStatus(false)
  if (text.isErr()) {
    await showErrorDialog(explainFileError(text.error).message, importFileTitle)
    return false
  }
  // Another project was opened in the meantime, which the file wasn't meant for.
  if (project.isDisposed) return false
  importText(project, text.value)
  analytics.mediaImported({
    source,
    'duration seconds': Math.floor(project.duration - before.duration),
    format: ['text'],
    'new project': before.isNew,
    'smart scenes': Settings.selectedImportMode === 'smartScenes',
    'dialog shown': Settings.showImportOptionsDialog,
  })
  return true
}

/** As script, behind all that is there. */
function importText(project: VerboloProject, text: string): void {
  const { items } = project.transcript
  const end = { wordIndex: Math.max(0, items.length - 1), letterIndex: items.at(-1)?.displayText.length ?? 0 }
  if (text.trim()) insertTextAtPosition(project, end, ` ${text}`)
}
