import { AIContentLabelingPolicy } from '../../../../engine/effects'
import type { EngineExportSettings, Project } from '../../../../engine/Fenra'
import type { EditTime } from '../../../../engine/times'
import { auth_service_default } from '../../../foundation/cloud/signIn/authService'
import { Settings } from '../../../foundation/settings/Settings'

type Scenes = Pick<Project, 'duration' | 'sections'>

/** Asks the engine to mark an exported range as made by AI where it is. Needs a person who is signed in. */
export async function createContentLabeling(
  project: Scenes,
  start: EditTime,
  end: EditTime,
): Promise<EngineExportSettings['aiContentLabeling']> {
  const { token } = await auth_service_default.getAccessToken()
  return {
    policy: hasGeneratedSpeech(project, start, end)
      ? AIContentLabelingPolicy.AlwaysLabelAsAIContent
      : AIContentLabelingPolicy.LabelAsAIIfAnySourcesAreAI,
    signer: {
      contentCredentialsServiceBaseUrl: Settings.contentCredentialServiceBaseUrl,
      accessToken: token,
    },
  }
}

function hasGeneratedSpeech({ duration, sections }: Scenes, start: EditTime, end: EditTime): boolean {
  return sections.allData().some(({ time, value }, index, scenes) => {
    const sceneEnd = scenes[index + 1]?.time ?? duration
    return time < end && sceneEnd > start && holdsSpeechData(value)
  })
}

function holdsSpeechData(sceneData: string): boolean {
  try {
    return Boolean(JSON.parse(sceneData)?.ttsData)
  } catch {
    return false
  }
}
