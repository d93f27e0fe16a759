import { err, ok, type Result } from 'neverthrow'
import { initializeAlignerWithModalAndRetries } from '../../alignment/initializeAligner'
import { openRedirect } from '../../foundation/cloud/redirects'
import { showImportDialog } from '../../foundation/dialogs/inWindowDialogs'
import { showErrorDialog, showMessageBox } from '../../foundation/dialogs/nativeDialogs'
import { Settings } from '../../foundation/settings/Settings'
import { explainFileError } from '../../model/project/files/explainFileError'
import { strings } from '../../resources/strings'
import { promptLanguageIfFirstUse } from '../../transcription/promptLanguageIfFirstUse'
import { offerSpeechModel } from '../../transcription/recognizers/installedRecognition'

const IMPORT_CANCEL_ERROR = 'Import dialog was cancelled'

const { importBadFormat, importFileMessage, importFileTitle } = strings.errorMessage

export type ImportSettings = Readonly<typeof Settings>

/** Gives what is set for this import: a later choice is for the next one. The error names the cancelled question. */
export async function askBeforeImport(replacesScene: boolean): Promise<Result<ImportSettings, string>> {
  if (Settings.showImportOptionsDialog && !replacesScene) {
    const mode = await showImportDialog()
    if (mode.isErr()) {
      // Its box for not showing it again acts at once.
      Settings.showImportOptionsDialog = true
      return err(IMPORT_CANCEL_ERROR)
    }
    Settings.selectedImportMode = mode.value as typeof Settings.selectedImportMode
  }
  if ((await promptLanguageIfFirstUse()).isErr()) return err('Language prompt was cancelled')
  const settings = { ...Settings }
  const { transcriptionLanguageCode: languageCode } = settings
  const { cancelImportButton, importWithoutAlignerButton } = strings.alignment.alignmentDownloadPrompt
  const answer = await initializeAlignerWithModalAndRetries(
    cancelImportButton,
    importWithoutAlignerButton,
    languageCode,
  )
  if (answer === 'cancel') return err('Aligner initialization was cancelled')
  if (!settings.transcribeOnImport) return ok(settings)
  const { importNowButton } = strings.modelDownloads
  const speechAnswer = await offerSpeechModel(languageCode, cancelImportButton, importNowButton)
  return speechAnswer === 'cancel' ? err('The download of the speech model was cancelled') : ok(settings)
}

export const explainImportFailure = (error: Error): string =>
  explainFileError(error).message || importFileMessage

/** Answers what the caller is to be told. */
export async function showImportFailure(error: Error): Promise<string> {
  if (error.message === importBadFormat) {
    await showBadImportFormatDialog()
    return 'Import failed: Bad format'
  }
  if (error.message.includes('StatsLoader')) {
    await showErrorDialog(importFileTitle)
    return 'Import failed: StatsLoader error'
  }
  const message = explainImportFailure(error)
  await showErrorDialog(message, importFileTitle)
  return message
}

async function showBadImportFormatDialog(): Promise<void> {
  const buttons = [strings.learnMore, strings.ok]
  const { response } = await showMessageBox({
    type: 'error',
    title: importFileTitle,
    message: importBadFormat,
    buttons,
    cancelId: 1,
  })
  if (response === 0) openRedirect('LearnMoreImportFormats')
}
