import type { EditTime } from '../../../engine/times'
import { sendLocalCommand } from '../../foundation/commands/commandBus'
import { Settings } from '../../foundation/settings/Settings'
import type { VerboloProject } from '../../model/project/VerboloProject'
import { hideProgress } from '../../stores/progressRequests'
import { handleGenerateSpeechError } from '../../voice/speech/handleGenerateSpeechError'
import {
  convertStoredToRuntimeConfig,
  createStrategyForProvider,
} from '../../voice/strategies/strategySelection'
import type { StoredVoiceConfig, TtsProviderConfig } from '../../voice/strategies/TtsProviderStrategy'
import { toGenerationError } from '../../voice/TtsError'
import { updateWholly } from '../projectChanges'
import type { ScriptGenParams } from './getUserPrompt'

/** In the place of the scene's words, or as a new scene behind it. */
type ScriptAction = 'overwrite' | 'add'

/** Text, scene data and language are one undo step. A scene that had a voice is then spoken by it. */
export function updateProjectWithGeneratedScript(
  project: VerboloProject,
  action: ScriptAction,
  script: string,
  sectionStartTime: EditTime,
  { targetLanguageCode }: ScriptGenParams,
): void {
  const { sectionsModel } = project.transcriptModel
  const data = sectionsModel.getSectionKeyframeDataAtTimeDeepCopy(sectionStartTime)
  let start = sectionStartTime
  updateWholly(project, () => {
    // The new words are marked with it. The page adopts it when all is written.
    project.metadata.setMetaValue('projectLanguage', targetLanguageCode, true)
    if (action === 'overwrite') {
      project.wordEdits.overwriteSectionText(start, script)
    } else {
      project.wordEdits.appendTextAsSection(start, script)
      start = sectionsModel.getNextSectionStartTime(start) ?? start
      data.sectionTitle = undefined
    }
    sectionsModel.modifySectionAtTime(start, data)
    project.metadata.setProjectLanguage(targetLanguageCode)
  })
  Settings.savedScriptGenParams.keywords = ''

  if (!data.ttsData) return
  try {
    const config = getVoiceForScript(data.ttsData.config as StoredVoiceConfig, targetLanguageCode)
    sendLocalCommand('generateSpeech', sectionsModel.getSectionAtTime(start)!, config, {
      isRegenerating: true,
    })
  } catch (error) {
    // The voice may be unknown to this version. The script is written all the same.
    console.error('Unable to speak the script:', error)
    const failure = toGenerationError(error, 'Failed to generate speech.')
    void hideProgress().then(() => handleGenerateSpeechError(failure))
  }
}

function getVoiceForScript(stored: StoredVoiceConfig, language: string): TtsProviderConfig {
  const settings = stored.params?.settings
  const outputFormat = {
    microsoft: String(settings?.outputFormat ?? 'Audio16Khz32KBitRateMonoMp3'),
    elevenlabs: String(settings?.output_format ?? 'mp3_44100_128'),
  }
  const strategy = createStrategyForProvider(stored.provider)
  const config = strategy.applyGenerationSettings(convertStoredToRuntimeConfig(stored), { outputFormat })
  // Not as a generation setting: only one of the providers takes the language from those.
  return { ...config, params: { ...config.params, language } }
}
