import type { FetchableModel } from '../../../protocols/installedModels'
import { DIALOG_CANCELED } from '../../foundation/dialogs/inWindowDialogs'
import { showRetryOrContinueDialog } from '../../foundation/dialogs/nativeDialogs'
import { getErrorFromUnknown } from '../../foundation/tasks/errors'
import { retryLoop } from '../../foundation/tasks/retryLoop'
import { strings } from '../../resources/strings'
import { fetchModel } from './fetchModel'
import { type InstallAnswer, installWithDialog } from './installWithDialog'

/**
 * Downloads a model that the user's action needs, and shows how far that is. Answers "continue" when it is there, or
 * when the action is to go on without it; that button is left out where it can't. Never fails.
 */
export async function offerModel(
  model: FetchableModel,
  cancelText: string,
  continueText?: string,
  /** Also when the user no longer waits for it. */
  onFetched?: () => void,
): Promise<InstallAnswer> {
  const { failed, failedTitle, [model]: texts } = strings.modelDownloads
  const install = () => fetchModel(model).then(onFetched)
  const isCancel = (error: unknown) => getErrorFromUnknown(error).message === DIALOG_CANCELED
  try {
    return await retryLoop(
      () => installWithDialog({ ...texts, cancelText, continueText, install }),
      async error => {
        if (isCancel(error)) return false
        console.error(`Unable to download ${model}`, error)
        const message = failed(getErrorFromUnknown(error).message)
        return (await showRetryOrContinueDialog(message, failedTitle, continueText ?? cancelText)) === 'retry'
      },
    )
  } catch (error) {
    return isCancel(error) || !continueText ? 'cancel' : 'continue'
  }
}
