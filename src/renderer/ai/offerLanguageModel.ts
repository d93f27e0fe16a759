import type { InstallAnswer } from '../chrome/downloads/installWithDialog'
import { offerModel } from '../chrome/downloads/offerModel'
import { readInstalledModels } from '../chrome/downloads/readInstalledModels'
import { Settings } from '../foundation/settings/Settings'
import { strings } from '../resources/strings'
import { ask, cancelButton, mainButton } from './modelDialogs'

let isOffering = false

/**
 * Has the language model fetched, if this computer needs one and the user wants it. "cancel" is for the action that
 * needed it, and for the second click of a double one. Call it before the project is touched.
 */
export async function offerLanguageModel(): Promise<InstallAnswer> {
  if (isOffering) return 'cancel'
  isOffering = true
  try {
    if (!(await lackLanguageModel())) return 'continue'
    // It is far larger than the others, so it isn't even begun without a yes.
    const texts = strings.modelDownloads
    const download = mainButton('download', texts.downloadButton)
    const choice = await ask(
      texts.languageModelQuestionTitle,
      texts.languageModelQuestion,
      cancelButton,
      download,
    )
    if (choice !== download.id) return 'cancel'
    return await offerModel('languageModel', texts.downloadInBackgroundButton)
  } finally {
    isOffering = false
  }
}

/** Where nobody answers, it passes for present: whatever needs it will fail and say so. */
const lackLanguageModel = async () =>
  !Settings.headlessMode && (await readInstalledModels())?.missing.includes('languageModel')
