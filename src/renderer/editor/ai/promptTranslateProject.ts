import { ask, button, cancelButton, mainButton, tell, withCause } from '../../ai/modelDialogs'
import { offerLanguageModel } from '../../ai/offerLanguageModel'
import { translationCancelled } from '../../ai/translation/TranslationRequest'
import { translateProject } from '../../ai/translation/translateProject'
import { hasWords } from '../../model/transcript/sections/ScriptSection'
import { strings } from '../../resources/strings'
import { getUiOptionsState } from '../../stores/useUiOptionsStore'
import type { StoredVoiceConfig } from '../../voice/strategies/TtsProviderStrategy'
import type { ProjectEditor } from '../ProjectEditor'
import { leaveScriptingMode } from '../scripting/modeToggle'
import { generateSpeechForTranslation } from './generateSpeechForTranslation'

const texts = strings.translation
const goOn = 'generate-audio'

/**
 * Translates the script. Who has sound, or pictures that would go, is warned before, and new speech is offered in the
 * sound's place.
 */
export const promptTranslateProject = (editor: ProjectEditor, language: string): Promise<void> =>
  editor.importing.holdDuring(translate(editor, language))

async function translate(editor: ProjectEditor, language: string): Promise<void> {
  const { project, languageWork, speechWork } = editor
  const { sectionsModel } = project.transcriptModel
  const mayBegin = () => !project.isDisposed && !languageWork.isBusy && !speechWork.isBusy
  if (!mayBegin() || (await offerLanguageModel()) === 'cancel' || !mayBegin()) return
  editor.playback.pause()
  const hasAudio = !sectionsModel.sections.every(section => sectionsModel.isAllSilence(section))
  // The video editor's timeline keeps its own.
  const losesPictures =
    !project.metadata.continuousEditing() &&
    sectionsModel.sections.some(
      section => hasWords(section) && sectionsModel.sectionHasVisual(section.startTime),
    )
  if ((hasAudio || losesPictures) && !((await confirmLoss(losesPictures)) && mayBegin())) return

  // Not by the command, which would have changed sentences spoken in the language that is about to go.
  if (getUiOptionsState().scriptingMode) leaveScriptingMode(project)
  project.selectionManager.clearSelection()
  const voices = sectionsModel.sections.map(
    section => section.ttsData?.config as StoredVoiceConfig | undefined,
  )
  const translated = await translateProject(project, language, languageWork)
  if (translated.isErr()) {
    if (translated.error === translationCancelled) return
    console.error('Translation failed:', translated.error)
    const message = withCause(strings.errorMessage.translationFailed, translated.error)
    return tell(texts.translationFailedTitle, message)
  }
  // As they are now: a scene that held only fillers has lost its text.
  const voicesOfText = voices.filter((_, index) => hasWords(sectionsModel.sections[index]))
  if (hasAudio && (await offerSpeech()) && mayBegin())
    await generateSpeechForTranslation(editor, language, voicesOfText)
}

async function confirmLoss(losesPictures: boolean): Promise<boolean> {
  const warning = texts.translationWarning + (losesPictures ? ` ${texts.translationPicturesWarning}` : '')
  const translate = mainButton(goOn, texts.confirmationButton)
  return (await ask(texts.translationWarningTitle, warning, cancelButton, translate)) === goOn
}

async function offerSpeech(): Promise<boolean> {
  const title = strings.generateAudio.generateAudioButton
  const { generateTranslationPrompt, noLabel } = strings.generateScript
  return (
    (await ask(title, generateTranslationPrompt, button('no', noLabel), mainButton(goOn, title))) === goOn
  )
}
