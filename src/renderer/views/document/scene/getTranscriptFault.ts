import type { SectionGeometry } from '../../../model/transcript/lines/SectionGeometry'

/** What is wrong with a scene's transcript. Nothing is missed while words are being typed, spoken or recognised. */
export function getTranscriptFault(
  { section, flatItems }: Pick<SectionGeometry, 'section' | 'flatItems'>,
  isIdle: boolean,
): 'missing' | 'incomplete' | 'scrunched' | null {
  if (section?.hasTranscriptScrunch) return 'scrunched'
  if (!section || !isIdle || section.isTranscribed || section.ttsData) return null
  if (flatItems.some(item => item.scriptOnly)) return null
  return flatItems.some(item => item.isValid) ? 'incomplete' : 'missing'
}
