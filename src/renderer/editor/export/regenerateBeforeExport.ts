import { showInfoDialog } from '../../foundation/dialogs/inWindowDialogs'
import { hasSentenceToSpeak } from '../../model/transcript/speech/sentenceHashes'
import { strings } from '../../resources/strings'
import { getUiOptionsState } from '../../stores/useUiOptionsStore'
import type { ProjectEditor } from '../ProjectEditor'

const texts = strings.exportToFile.regenerationPending

/** Offers to bring generated scenes up to date with the script. Whether the export is to go on. */
export async function regenerateBeforeExport(editor: ProjectEditor): Promise<boolean> {
  const { project, speech } = editor
  if (!speech.isAnySectionMarkedForRegeneration()) return true
  const answer = await showInfoDialog(texts.regenerationPendingTitle, {
    subtitle: texts.regenerationPendingBody,
    buttonOptions: [
      { id: 'cancel', text: strings.cancel, textColor: 'white' },
      { id: 'export', text: strings.exportUi.export, textColor: 'white' },
      { id: 'regenerate', text: texts.regenerateAndExport, textColor: 'yellow' },
    ],
  }).unwrapOr('cancel')
  if (answer === 'cancel' || project.isDisposed) return false
  if (answer === 'export') return true

  const findUnspoken = () => project.transcriptModel.sectionsModel.sections.filter(hasSentenceToSpeak)
  if (getUiOptionsState().scriptingMode) await editor.script.toggleScriptingMode()
  else await speech.regenerateSpecifiedTtsSections(findUnspoken())
  // After a failure or a cancel, the file would hold the old speech that the user has just refused.
  if (project.isDisposed || findUnspoken().length > 0) return false
  return editor.avatars.regenerateAllPendingAvatars()
}
