import type { FetchableModel } from '../../../protocols/installedModels'
import { DIALOG_CANCELED } from '../../foundation/dialogs/inWindowDialogs'
import { showMessageBox } from '../../foundation/dialogs/nativeDialogs'
import { getErrorFromUnknown } from '../../foundation/tasks/errors'
import { strings } from '../../resources/strings'
import { updateNotificationState } from '../../stores/useUiOptionsStore'
import { fetchModel } from './fetchModel'
import { type InstallAnswer, type Installation, installWithDialog } from './installWithDialog'

/**
 * Downloads a model that the user's action needs, and shows how far that is. Answers "continue" when it is there, or
 * when the action is to go on without it; that button is left out where it can't. Never fails.
 */
export async function offerModel(
  model: FetchableModel,
  cancelText: string,
  continueText?: string,
  /** Also when the user no longer waits for it. */
  onFetched?: () => Promise<void>,
): Promise<InstallAnswer> {
  const { failedLater, [model]: texts } = strings.modelDownloads
  let isAwaited = true
  const install = () =>
    fetchModel(model).then(onFetched, error => {
      const text = failedLater(texts.title, getErrorFromUnknown(error).message)
      if (!isAwaited) updateNotificationState('recognizerNotice', { text, model })
      throw error
    })
  const answer = await installOrAsk({ ...texts, cancelText, continueText, install })
  isAwaited = false
  return answer
}

async function installOrAsk(installation: Installation): Promise<InstallAnswer> {
  while (true) {
    try {
      return await installWithDialog(installation)
    } catch (error) {
      const { message } = getErrorFromUnknown(error)
      if (message === DIALOG_CANCELED) return 'cancel'
      console.error(`${installation.title} has failed`, error)
      const answer = await askAfterFailure(message, installation.continueText)
      if (answer !== 'retry') return answer
    }
  }
}

/** Nothing is downloaded any more, so the dialog's own text for Cancel may promise too much here. */
async function askAfterFailure(reason: string, continueText?: string): Promise<InstallAnswer | 'retry'> {
  const { failed, failedTitle } = strings.modelDownloads
  const buttons = [strings.retry, strings.cancel]
  const { response } = await showMessageBox({
    type: 'error',
    title: failedTitle,
    message: failed(reason),
    buttons: continueText ? [...buttons, continueText] : buttons,
    defaultId: 0,
    cancelId: 1,
    noLink: true,
  })
  return (['retry', 'cancel', 'continue'] as const)[response]
}
