import { initializeAlignerWithModalAndRetries } from '../alignment/initializeAligner'
import { showMessageBox } from '../foundation/dialogs/nativeDialogs'
import { getErrorFromUnknown } from '../foundation/tasks/errors'
import { strings } from '../resources/strings'
import { promptLanguageIfFirstUse } from '../transcription/promptLanguageIfFirstUse'
import { offerSpeechModel } from '../transcription/recognizers/installedRecognition'
import { checkMicAccess } from './microphone/microphoneAccess'

/** Whether to go on. It changes nothing in the project. */
export async function askBeforeRecording(): Promise<boolean> {
  const texts = strings.alignment.alignmentDownloadPrompt
  if (!(await checkMicAccess()) || (await promptLanguageIfFirstUse()).isErr()) return false
  const { cancelRecordingButton, recordWithoutAlignerForNowButton } = texts
  const aligner = await initializeAlignerWithModalAndRetries(
    cancelRecordingButton,
    recordWithoutAlignerForNowButton,
  )
  if (aligner === 'cancel') return false
  return (await offerSpeechModel(cancelRecordingButton, strings.modelDownloads.recordNowButton)) !== 'cancel'
}

/** False only when the user gives the recording up in so many words: Escape tries again. */
export async function askToSaveAgain(file: string, error: unknown): Promise<boolean> {
  const texts = strings.recordingNotSaved
  const { response } = await showMessageBox({
    type: 'error',
    title: texts.title,
    message: texts.message(file, getErrorFromUnknown(error).message),
    buttons: [strings.retry, texts.discard],
    defaultId: 0,
    cancelId: 0,
  })
  return response === 0
}
