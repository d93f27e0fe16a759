import type { SectionGeometry } from '../../model/transcript/lines/SectionGeometry'

/** What a scene holds: somebody's own recording, generated speech, or nothing that sounds yet. */
type CreateButtonFace = 'userAudio' | 'generatedSpeech' | 'generate'

export function getCreateButtonFace(
  { section, flatItems }: Pick<SectionGeometry, 'section' | 'flatItems'>,
  hasCheckedProfile: boolean,
): CreateButtonFace {
  if (section?.ttsData && flatItems.some(item => item.displayText !== '')) return 'generatedSpeech'
  return hasCheckedProfile && flatItems.some(item => !item.scriptOnly) ? 'userAudio' : 'generate'
}
