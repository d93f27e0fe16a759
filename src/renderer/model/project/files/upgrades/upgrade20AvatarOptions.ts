import type { VerboloProject } from '../../VerboloProject'
import { upgradeSectionData } from './upgradeSectionData'

interface OldData {
  avatarData?: {
    selectedAvatar?: unknown
    shouldRegenerate?: unknown
    selectedAspectRatio?: unknown
    selectedFps?: unknown
  }
}

/** Avatars could come from more than one provider, each with options of its own. */
export function migrateAvatarProviderOptions(project: VerboloProject): void {
  upgradeSectionData<OldData>(project, ({ avatarData }) => {
    const { selectedAvatar, shouldRegenerate, selectedAspectRatio, selectedFps } = avatarData ?? {}
    if (!selectedAspectRatio && !selectedFps) return null
    const options = {
      provider: 'pipio',
      fps: selectedFps || undefined,
      aspectRatio: selectedAspectRatio || undefined,
    }
    return { avatarData: { selectedAvatar, shouldRegenerate, options } }
  })
}
