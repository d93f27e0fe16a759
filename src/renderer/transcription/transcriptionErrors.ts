import type { EditTime } from '../../engine/times'
import { CaptionJobError } from '../foundation/cloud/captions/waitForResults'
import { reportErrorAsWarning } from '../foundation/cloud/reporting/reportErrorAsWarning'
import { showErrorDialog } from '../foundation/dialogs/nativeDialogs'
import { rethrowIfUserCanceledError } from '../foundation/tasks/errors'
import { strings } from '../resources/strings'

const texts = strings.errorMessage

/** What went wrong with a stretch of sound. */
export interface ChunkErrorEvent {
  readonly start: EditTime
  readonly end: EditTime
  readonly error: unknown
  readonly location: 'transcription' | 'alignment' | 'process-pauses'
  /** No words came. */
  readonly isFatalError: boolean
}

/** For a failure after which the work goes on. A cancel is none, and is thrown again. */
export function logTranscriptionError(what: string, error: unknown): void {
  rethrowIfUserCanceledError(error)
  console.error(what, error)
  void reportErrorAsWarning(error)
}

/** For the user, where the service has told why it found no words. */
export const getTranscriptionFailureReason = (error: unknown) =>
  error instanceof CaptionJobError ? error.reason : undefined

export function showTranscriptionError(error: unknown) {
  // Blaming the connection would send the user the wrong way.
  const reason = getTranscriptionFailureReason(error) ?? texts.transcriptionMissingMessage
  return showErrorDialog(reason, texts.transcriptionMissingTitle)
}

export const showAlignmentError = () =>
  showErrorDialog(
    texts.alignmentFailedButTranscriptionSucceededMessage,
    texts.alignmentFailedButTranscriptionSucceededTitle,
  )

export function logTranscriptionErrors(events: readonly ChunkErrorEvent[]): void {
  for (const { start, end, location, error } of events) {
    logTranscriptionError(`Failed to transcribe audio. Error in ${location} of [${start}, ${end}]:`, error)
  }
}

/** One box at most, and none for pauses that stayed as they were. */
export async function showTranscriptionErrorsModal(events: readonly ChunkErrorEvent[]): Promise<void> {
  const fatal = events.find(event => event.isFatalError)
  if (fatal) await showTranscriptionError(fatal.error)
  else if (events.some(event => event.location === 'alignment')) await showAlignmentError()
}
