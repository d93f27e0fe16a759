import { strings } from '../../../resources/strings'
import type { VoiceCloneRecord } from '../../../voice/clones/VoiceCloneService'

const texts = strings.generateAudio.voiceCloning.create.errors

/** What can go wrong: the name of its texts, and what the button under them does. */
const errors = {
  microphone: ['recordingFailed', 'restartCreation'],
  'script-fetch': ['scriptFetchFailed', 'fetchScriptAndStart'],
  'submission-failed': ['submissionFailed', 'recordAgain'],
  'recording-failed': ['generalFailure', 'recordAgain'],
  'recording-rejected': ['recordingRejected', 'restartCreation'],
  'script-mismatch': ['scriptVersionMismatch', 'restartCreation'],
  'clone-failed': ['generalFailure', 'restartCreation'],
  'clone-limit': ['cloneLimitExceeded', 'handleCancel'],
} as const

export type CloneCreationError = keyof typeof errors

export function describeCloneError(error: CloneCreationError) {
  const [name] = errors[error]
  return { title: texts[`${name}Title`], message: texts[`${name}Message`] }
}

/** There is no error while the script is loaded a second time. */
export function getWayOut(error: CloneCreationError | null) {
  const action = error ? errors[error][1] : 'handleCancel'
  return { action, label: action === 'handleCancel' ? strings.close : texts.tryAgain }
}

export function getInitialError(clone: VoiceCloneRecord | null): CloneCreationError | null {
  return clone && (clone.status === 'rejected' ? 'recording-rejected' : 'clone-failed')
}
