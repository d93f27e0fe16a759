import { getSectionItems, type ScriptSection } from '../../model/transcript/sections/ScriptSection'
import type { SectionsModel } from '../../model/transcript/sections/SectionsModel'

export type SceneContent = 'video' | 'aiVoice' | 'userAudio' | 'scriptOnly' | 'empty'

/** What a scene's tile says it holds. */
export function getSceneContent(sectionsModel: SectionsModel, section: ScriptSection): SceneContent {
  if (sectionsModel.sectionHasVisual(section.startTime)) return 'video'
  if (!sectionsModel.isAllSilence(section)) return section.ttsData ? 'aiVoice' : 'userAudio'
  const [first, second] = getSectionItems(section)
  return !first || (first.isPlaceholder && !second) ? 'empty' : 'scriptOnly'
}
