/*
 * Asks the user to confirm the deletion of a voice and then carries it out. A custom voice is just
 * a record, while a clone is deleted from the service first and then locally, together with the
 * records made from it. Each step that is declined or fails ends the sequence before anything
 * local has changed.
 */
import { ask, cancelButton, mainButton } from '../../../../ai/modelDialogs'
import { statusCodes } from '../../../../foundation/constants'
import { showErrorDialog } from '../../../../foundation/dialogs/nativeDialogs'
import { strings } from '../../../../resources/strings'
import type { VoiceCatalog } from '../../../../voice/catalog/useVoiceCatalog'
import { deleteClone } from '../../../../voice/clones/voiceClones'
import { removeProviderVoice } from '../../../../voice/lists/providerVoiceCache'
import { isCustomVoiceSummary, type TtsVoiceSummary } from '../../../../voice/lists/TtsVoiceSummary'

const texts = strings.generateAudio
const cloneTexts = texts.voiceCloning.edit

/** Deletes a custom voice, or a clone with the custom voices made from it. False when it is still there. */
export async function askAndDeleteVoice(
  voice: TtsVoiceSummary,
  { records, deleteRecords }: Pick<VoiceCatalog, 'records' | 'deleteRecords'>,
): Promise<boolean> {
  if (isCustomVoiceSummary(voice)) {
    const isSure = await confirm(
      texts.deleteCustomVoiceConfirmationDialogTitle,
      texts.deleteCustomVoiceConfirmationDialogMessage,
    )
    if (isSure) deleteRecords([voice])
    return isSure
  }
  // Records made from a clone carry its id as their voiceId. For clone A and records with the
  // voice ids A, B and A, two variations are found and their number goes into the question.
  const variations = records.filter(({ voiceId }) => voiceId === voice.id)
  const question = variations.length
    ? cloneTexts.deleteCloneConfirmationDialogMessage(variations.length)
    : cloneTexts.deleteCloneNoVariationsDialogMessage
  if (!(await confirm(cloneTexts.deleteCloneConfirmationDialogTitle, question))) return false
  // The service comes before the cache and the records. In the reverse order, a failed request
  // would leave a clone that still exists but is no longer listed, and its custom voices would be
  // gone.
  if (!(await deleteCloneOrExplain(voice.id))) return false
  removeProviderVoice(voice.provider, voice.id)
  deleteRecords(variations)
  return true
}

/** By its voice id or its create id. One that the service no longer knows counts as deleted. */
export async function deleteCloneOrExplain(id: string): Promise<boolean> {
  // The outcome is a result object, so failures show up as an error with a status. Those other
  // than "not found" are explained in a dialog, which is awaited before false is returned.
  const deleted = await deleteClone(id)
  if (deleted.isOk() || deleted.error.status === statusCodes.notFound) return true
  await showErrorDialog(cloneTexts.errors.deleteCloneFailedMessage, cloneTexts.errors.deleteCloneFailedTitle)
  return false
}

/**
 * True for the delete button alone; whatever else the dialog returns counts as a refusal.
 */
const confirm = async (title: string, subtitle: string) =>
  (await ask(title, subtitle, cancelButton, mainButton('ok', strings.delete))) === 'ok'
