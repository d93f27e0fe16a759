/*
 * Decides whether a scene can get the chosen avatar, and starts the generation if so. The checks
 * run from silence over typed words to an unchanged scene, and the first that applies shows its
 * dialog and ends the call with the flyout still open. A voice handed over skips them all.
 */
import type { AvatarActor } from '../../../../protocols/avatars'
import { createDefaultAvatarProviderOptions } from '../../../ai/avatars/supportedAvatarProviders'
import { tell } from '../../../ai/modelDialogs'
import {
  type AvatarGenerationContext,
  type AvatarSyncManager,
  showNoAudioDialog,
} from '../../../editor/avatars/AvatarSyncManager'
import type { VerboloProject } from '../../../model/project/VerboloProject'
import { getStartOfOwnPoints } from '../../../model/transcript/sections/generatedSpeech'
import type { ScriptSection } from '../../../model/transcript/sections/ScriptSection'
import { strings } from '../../../resources/strings'

const texts = strings.create

interface AvatarChoice extends AvatarGenerationContext {
  readonly actor: AvatarActor
  readonly outputResolution: string
}

/**
 * Only what the handler uses of the editor, so a test can pass plain objects.
 */
interface Host {
  readonly project: VerboloProject
  readonly playback: { pause(): void }
  readonly avatars: Pick<AvatarSyncManager, 'generateAvatar'>
}

/** Tells why the scene can't have this avatar, or closes the flyout and has it made. */
export async function generateAvatarHandler(
  { project, playback, avatars }: Host,
  section: ScriptSection,
  { actor, outputResolution, ...context }: AvatarChoice,
  closeFlyout: () => void,
): Promise<void> {
  const { transcriptModel } = project
  const { avatarData } = section
  // Playback stops even if a dialog is all that follows.
  playback.pause()
  if (!context.ttsProviderConfig) {
    // Regenerating skips this check.
    if (context.action === 'generate' && transcriptModel.sectionsModel.isAllSilence(section))
      return showNoAudioDialog()
    // A scene marked for regeneration skips both checks inside; one without avatar data goes
    // through them.
    if (!avatarData?.shouldRegenerate) {
      if (transcriptModel.doesSectionHaveNonSpaceScriptTranscriptItems(section.startTime)) {
        return tell(
          texts.generateAvatarScriptWithUserAudioPresentTitle,
          texts.generateAvatarScriptWithUserAudioPresentSubtitle,
        )
      }
      // The same actor over unchanged speech is refused, while another actor or a deletion in the
      // scene is reason enough for a new video.
      if (avatarData?.selectedAvatar?.id === actor.id && !hasDeletions(project, section)) {
        return tell(
          texts.generateAvatarAudioUpdateRequiredTitle,
          texts.generateAvatarAudioUpdateRequiredSubtitle,
        )
      }
    }
  }
  // Closed before the wait, so the flyout does not stay open during generation.
  closeFlyout()
  // The chosen resolution comes last, to override the one in the defaults.
  const options = { ...createDefaultAvatarProviderOptions(actor), outputResolution }
  await avatars.generateAvatar(actor, section, options, context)
}

/** A new video shows no cut where words were deleted. */
function hasDeletions(project: VerboloProject, section: ScriptSection): boolean {
  const { sectionsModel } = project.transcriptModel
  const start = getStartOfOwnPoints(sectionsModel.sections, section)
  const end = sectionsModel.getSectionEndTime(section.startTime)
  // The start counts and the end does not, so a deletion on the border belongs to one scene only.
  // In a scene from 2 to 5, a point at 2 counts and one at 5 is the next scene's.
  return project.undeletePoints.some(({ editTime }) => start <= editTime && editTime < end)
}
