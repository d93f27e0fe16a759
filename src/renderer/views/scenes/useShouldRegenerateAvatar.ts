import { useEffect } from 'react'
import { markOutdatedAvatar } from '../../editor/avatars/markOutdatedAvatar'
import type { ProjectEditor } from '../../editor/ProjectEditor'
import { generateAvatarRegenerateFlagDebounceTimeMs } from '../../foundation/constants'
import type { ScriptSection } from '../../model/transcript/sections/ScriptSection'

/** When the typing pauses, notes that the scene's avatar no longer says what its script does. */
export function useShouldRegenerateAvatar(editor: ProjectEditor, section: ScriptSection | null): void {
  useEffect(() => {
    if (!section?.ttsData || !section.avatarData) return
    const timer = setTimeout(
      () => markOutdatedAvatar(editor, section.startTime),
      generateAvatarRegenerateFlagDebounceTimeMs,
    )
    return () => clearTimeout(timer)
  }, [editor, section])
}
