import { showInfoDialog } from '../../foundation/dialogs/inWindowDialogs'
import { showErrorDialog } from '../../foundation/dialogs/nativeDialogs'
import { strings } from '../../resources/strings'
import { clearAllProviderVoices } from '../lists/providerVoiceCache'
import type { TtsError } from '../TtsError'

/** Tells the user, and completes when the dialog is closed. */
export async function handleGenerateSpeechError({ type, sentence, fileProblem }: TtsError): Promise<void> {
  const { errors } = strings.generateAudio
  if (type === 'TtsCanceled') return
  if (type !== 'ServiceUnavailable') {
    const detail = sentence ? errors.unspokenSentence(sentence) : fileProblem
    await showErrorDialog(errors.genericErrorMessage, errors.genericErrorHeading, detail)
    return
  }
  // The panel then asks again, and shows which voices can be had.
  clearAllProviderVoices()
  await showInfoDialog(errors.voicesUnavailableHeading, {
    subtitle: errors.defaultVoicesUnavailableSubheading,
    buttonOptions: [{ id: 'ok', text: strings.ok, textColor: 'yellow' }],
  })
}
