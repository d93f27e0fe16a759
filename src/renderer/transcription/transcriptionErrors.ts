import { CaptionJobError } from '../foundation/cloud/captions/waitForResults'
import { reportErrorAsWarning } from '../foundation/cloud/reporting/reportErrorAsWarning'
import { showErrorDialog } from '../foundation/dialogs/nativeDialogs'
import { rethrowIfUserCanceledError } from '../foundation/tasks/errors'
import { strings } from '../resources/strings'

const texts = strings.errorMessage

/** For a failure after which the work goes on. A cancel is none, and is thrown again. */
export function logTranscriptionError(what: string, error: unknown): void {
  rethrowIfUserCanceledError(error)
  console.error(what, error)
  void reportErrorAsWarning(error)
}

/** Where the service has told why, blaming the connection would send the user the wrong way. */
export function showTranscriptionError(error: unknown) {
  const reason = error instanceof CaptionJobError ? error.reason : undefined
  return showErrorDialog(reason ?? texts.transcriptionMissingMessage, texts.transcriptionMissingTitle)
}

export const showAlignmentError = () =>
  showErrorDialog(
    texts.alignmentFailedButTranscriptionSucceededMessage,
    texts.alignmentFailedButTranscriptionSucceededTitle,
  )
