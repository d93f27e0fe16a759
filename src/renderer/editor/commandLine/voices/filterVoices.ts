import { isCustomVoiceSummary, type TtsVoiceSummary } from '../../../voice/lists/TtsVoiceSummary'

export interface VoiceFilters {
  language?: string
  gender?: string
  accent?: string
  /** "stock", "custom" or "all". */
  kind?: string
}

const normalizeLanguageTag = (tag: string) => tag.trim().replaceAll('_', '-').toLowerCase()
const baseLanguage = (tag: string) => normalizeLanguageTag(tag).split('-')[0]

const hasLanguage = ({ metadata }: TtsVoiceSummary, passes: (tag: string) => boolean) =>
  metadata.languageSummaries.some(({ language }) => passes(normalizeLanguageTag(language)))

function hasAccent({ metadata }: TtsVoiceSummary, accent: string): boolean {
  const texts = [...metadata.languageSummaries.map(summary => summary.accent), metadata.description]
  return texts.some(text => text?.toLowerCase().includes(accent.trim().toLowerCase()))
}

const isOfKind = (voice: TtsVoiceSummary, kind: string) =>
  kind === 'all' || isCustomVoiceSummary(voice) === (kind === 'custom')

/** A region that no voice has, such as "pt-PT", stands for its whole language. */
export function filterVoices<Voice extends TtsVoiceSummary>(
  voices: readonly Voice[],
  { language = '', gender, accent, kind = 'all' }: VoiceFilters,
): Voice[] {
  const fitting = voices.filter(
    voice =>
      (!gender || voice.metadata.gender === gender) &&
      isOfKind(voice, kind) &&
      (!accent || hasAccent(voice, accent)),
  )
  const wanted = normalizeLanguageTag(language)
  if (!wanted) return fitting
  const ofRegion = fitting.filter(voice => wanted.includes('-') && hasLanguage(voice, tag => tag === wanted))
  if (ofRegion.length > 0) return ofRegion
  return fitting.filter(voice => hasLanguage(voice, tag => baseLanguage(tag) === baseLanguage(wanted)))
}
