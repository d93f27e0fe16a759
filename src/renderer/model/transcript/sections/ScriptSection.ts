import type { TranscriptItem } from '../TranscriptItem'

/** What the project remembers of a scene, stored as the text of its keyframe. What is absent is left out. */
export interface SectionKeyframeData {
  /** Set in scenes of generated speech. */
  ttsData?: SectionTtsData
  avatarData?: Record<string, unknown>
  /** The gain of the volume normalisation; absent, 0 and -1 mean none. */
  gainRatio?: number
  isTranscribed?: boolean
  isAligned?: boolean
  /** The recognizer's result may be inaccurate or incomplete. */
  hasTranscriptScrunch?: boolean
  /** Absent for scenes with their default title. */
  sectionTitle?: string
}

export interface SectionTtsData {
  config: unknown
  /** One for each sentence as it was when the speech was generated. */
  sentenceHashes: string[]
}

/** A scene with its words. Every refresh makes new ones, so that views see by identity what changed. */
export interface ScriptSection extends SectionKeyframeData {
  /** Edit units. */
  startTime: number
  paragraphs: TranscriptItem[][]
}

/** Text that can't be read counts as no data: a scene is worth more than its extras. */
export function parseSectionFromKeyframeString(text: string): SectionKeyframeData {
  try {
    return (JSON.parse(text) as SectionKeyframeData | null) ?? {}
  } catch (error) {
    console.debug('Cannot parse section data', error)
    return {}
  }
}

export function stringifySectionKeyframeData(data: SectionKeyframeData): string {
  return JSON.stringify(data)
}

export function sectionToSectionKeyframe(section: ScriptSection): SectionKeyframeData {
  const { ttsData, avatarData, gainRatio, isTranscribed, isAligned, hasTranscriptScrunch, sectionTitle } =
    section
  return { ttsData, avatarData, gainRatio, isTranscribed, isAligned, hasTranscriptScrunch, sectionTitle }
}

export function getSectionItems(section: ScriptSection): TranscriptItem[] {
  return section.paragraphs.flat()
}

export function getParagraphText(paragraph: readonly TranscriptItem[]): string {
  return paragraph
    .filter(item => !item.isPlaceholder && !item.isGap && !item.isHesitation)
    .map(item => item.displayText)
    .join(' ')
}
