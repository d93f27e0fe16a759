import { err, ok } from 'neverthrow'
import { closeDialog, showProgressDialog } from '../../foundation/dialogs/inWindowDialogs'
import { getErrorFromUnknown } from '../../foundation/tasks/errors'

/** "cancel" is for the action that needed the installation, which goes on either way. */
export type InstallAnswer = 'continue' | 'cancel'

export interface Installation {
  readonly title: string
  readonly message: string
  readonly cancelText: string
  /** Without it the action can't do without what is installed. */
  readonly continueText?: string
  /** Starts it, or joins one that runs. It shows its progress as that of the type "inputDialog". */
  install(): Promise<void>
}

/** One try. Completes with the installation or with a button, and fails as the installation does. */
export async function installWithDialog(installation: Installation): Promise<InstallAnswer> {
  const { title, message, cancelText, continueText, install } = installation
  const dialog = showProgressDialog(title, {
    subtitle: message,
    isClosedByCaller: true,
    buttonOptions: [
      { text: cancelText, id: 'cancel', textColor: 'yellow' },
      ...(continueText ? [{ text: continueText, id: 'continue', textColor: 'white' as const }] : []),
    ],
  })
  const installed = install()
  // Its progress can't tell the end: another installation that goes on in the background shows itself there, too.
  installed.then(
    () => closeDialog(dialog, ok('progress-complete')),
    error => closeDialog(dialog, err(getErrorFromUnknown(error).message)),
  )

  const answer = await dialog
  if (answer.isErr()) throw new Error(answer.error)
  if (answer.value === 'cancel' || answer.value === 'continue') {
    console.info(`User chose to ${answer.value} during the download: ${title}`)
    return answer.value
  }
  await installed
  return 'continue'
}
