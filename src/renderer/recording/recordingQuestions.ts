import { initializeAlignerWithModalAndRetries } from '../alignment/initializeAligner'
import { showMessageBox, showOpenDialog } from '../foundation/dialogs/nativeDialogs'
import { Settings } from '../foundation/settings/Settings'
import { explainFileError } from '../model/project/files/explainFileError'
import { strings } from '../resources/strings'
import { promptLanguageIfFirstUse } from '../transcription/promptLanguageIfFirstUse'
import { offerSpeechModel } from '../transcription/recognizers/installedRecognition'
import type { IncomingTranscribedAudio } from './IncomingTranscribedAudio'
import { checkMicAccess } from './microphone/microphoneAccess'

/** Gives the language that will be spoken, or null to give the recording up. It changes nothing in the project. */
export async function askBeforeRecording(): Promise<string | null> {
  const texts = strings.alignment.alignmentDownloadPrompt
  if (!(await checkMicAccess()) || (await promptLanguageIfFirstUse()).isErr()) return null
  const languageCode = Settings.transcriptionLanguageCode
  const { cancelRecordingButton, recordWithoutAlignerForNowButton } = texts
  const aligner = await initializeAlignerWithModalAndRetries(
    cancelRecordingButton,
    recordWithoutAlignerForNowButton,
    languageCode,
  )
  if (aligner === 'cancel') return null
  const { recordNowButton } = strings.modelDownloads
  const answer = await offerSpeechModel(languageCode, cancelRecordingButton, recordNowButton)
  return answer === 'cancel' ? null : languageCode
}

/** False only when the user gives the recording up in so many words: Escape tries again. */
export async function askToSaveAgain(recording: IncomingTranscribedAudio, error: unknown): Promise<boolean> {
  const texts = strings.recordingNotSaved
  const { response } = await showMessageBox({
    type: 'error',
    title: texts.title,
    message: texts.message(recording.audioFile, explainFileError(error).message),
    buttons: [strings.retry, texts.chooseFolder, texts.discard],
    defaultId: 0,
    cancelId: 0,
  })
  if (response === 1) {
    const { filePaths } = await showOpenDialog({ properties: ['openDirectory'] })
    if (filePaths[0]) recording.preferFolder(filePaths[0])
  }
  return response !== 2
}
