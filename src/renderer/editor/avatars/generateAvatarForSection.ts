import { err, ok, type Result } from 'neverthrow'
import { audioFileMaxDurationSeconds } from '../../../protocols/avatars'
import type { AvatarServiceError } from '../../ai/avatars/AvatarServiceError'
import { showAvatarProgress } from '../../ai/avatars/generation/GenerationProgress'
import { generateAvatar } from '../../ai/avatars/generation/generateAvatar'
import {
  logMediaGenerationEvent,
  type MediaGeneration,
} from '../../ai/avatars/generation/logMediaGenerationEvent'
import type { AvatarOrder } from '../../ai/avatars/service/avatarRequests'
import { Settings } from '../../foundation/settings/Settings'
import { unlinkIfExists } from '../../foundation/system/files'
import type { CancelToken } from '../../foundation/tasks/cancellation'
import { UserCanceledError } from '../../foundation/tasks/errors'
import { saveAudioSamplesToBlob } from '../../model/project/sound/waveFile'
import type { VerboloProject } from '../../model/project/VerboloProject'
import type { ScriptSection } from '../../model/transcript/sections/ScriptSection'
import { addAvatarToAudio } from './addAvatarToAudio'
import { readSceneSound } from './readSceneSound'

/** "noSound": there should be some, but none can be read, as when the recording's file is gone. */
export type SceneAvatarError = AvatarServiceError | 'noSound'

/** Has a video made of the scene's sound as it is now, and puts it into the scene. Shows no dialog and never throws. */
export async function generateAvatarForSection(
  project: VerboloProject,
  section: ScriptSection,
  choice: Omit<AvatarOrder, 'audioFile' | 'wholeSeconds'>,
  analytics: MediaGeneration,
  token: CancelToken,
): Promise<Result<void, SceneAvatarError>> {
  const { sectionsModel } = project.transcriptModel
  const end = sectionsModel.getSectionEndTime(section.startTime)
  const wholeSeconds = Math.trunc((end - section.startTime) / project.editRate)
  const fail = (error: SceneAvatarError) => {
    const status = error === 'rateLimited' ? 'rate limited' : error === 'canceled' ? error : 'failed'
    logMediaGenerationEvent(analytics, status, wholeSeconds)
    return err(error)
  }
  if (Settings.debugForceAvatarRateLimitedError) return fail('rateLimited')
  if (wholeSeconds > audioFileMaxDurationSeconds) {
    console.warn(`The audio duration exceeds ${audioFileMaxDurationSeconds} seconds.`)
    return err('payloadTooLarge')
  }

  let videoFile: string | undefined
  try {
    showAvatarProgress(null)
    const samples = await readSceneSound(project, section.startTime, end, token)
    const isSilenced = sectionsModel.isAllSilence(section)
    if (!isSilenced && samples.every(sample => sample === 0)) return fail('noSound')
    const audioFile = saveAudioSamplesToBlob(samples, project.sampleRate)
    const video = await generateAvatar({ ...choice, audioFile, wholeSeconds }, token)
    if (video.isErr()) return fail(video.error)
    videoFile = video.value

    // A cancel comes too late from here on.
    showAvatarProgress(null)
    const { actor, options } = choice
    const avatarData = {
      selectedAvatar: { id: actor.id, name: actor.name },
      shouldRegenerate: false,
      options,
    }
    const seconds = await addAvatarToAudio(project, videoFile, section, avatarData)
    logMediaGenerationEvent(analytics, 'completed', seconds)
    return ok(undefined)
  } catch (error) {
    if (error === UserCanceledError) return fail('canceled')
    console.error('Failed to generate avatar. Error: ', error)
    return fail('unknown')
  } finally {
    if (videoFile) await unlinkIfExists(videoFile)
  }
}
