import type { EditTime } from '../../../engine/times'
import type { VerboloProject } from '../../model/project/VerboloProject'
import type { Speech } from '../speech/Speech'

interface Host {
  readonly project: VerboloProject
  readonly speech: Pick<Speech, 'shouldSectionRegenerateTTS'>
}

/** Marks the avatar of the scene that starts there, if its script has changed. Only a new video clears the mark. */
export function markOutdatedAvatar({ project, speech }: Host, startTime: EditTime): void {
  const { sectionsModel } = project.transcriptModel
  const section = sectionsModel.getSectionAtTime(startTime)
  if (section?.startTime !== startTime || !section.avatarData || section.avatarData.shouldRegenerate) return
  // Any change would cost the user the steps that wait to be redone.
  if (project.canRedo || !speech.shouldSectionRegenerateTTS(section)) return
  const marked = { ...section.avatarData, shouldRegenerate: true }
  project.update(() => sectionsModel.modifySectionData(startTime, 'avatarData', marked), false)
}
