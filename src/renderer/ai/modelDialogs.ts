import { isModelFault } from '../../protocols/languageModel'
import {
  type DialogButtonOption,
  type DialogInfoButton,
  showInfoDialog,
} from '../foundation/dialogs/inWindowDialogs'
import { strings } from '../resources/strings'
import { hideProgress } from '../stores/progressRequests'

export const button = (id: string, text: string): DialogButtonOption => ({ id, text, textColor: 'white' })
export const mainButton = (id: string, text: string): DialogButtonOption => ({
  id,
  text,
  textColor: 'yellow',
})
export const cancelButton = button('cancel', strings.cancel)

/** The id of the pressed button; "cancel" too when the dialog is dismissed. */
export async function ask(title: string, subtitle: string, ...buttonOptions: DialogButtonOption[]) {
  // The dialog would open beneath a progress modal that lingers.
  await hideProgress()
  return showInfoDialog(title, { subtitle, buttonOptions }).unwrapOr(cancelButton.id)
}

export async function tell(title: string, subtitle: string, infoButton?: DialogInfoButton): Promise<void> {
  await hideProgress()
  await showInfoDialog(title, { subtitle, buttonOptions: [mainButton('ok', strings.ok)], infoButton })
}

/** The message goes on to say what has gone wrong and what may help, where that is known. */
export const withCause = (message: string, error: unknown) =>
  isModelFault(error) ? `${message} ${strings.openAI.causes[error]}` : message
