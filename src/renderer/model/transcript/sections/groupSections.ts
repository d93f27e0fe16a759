import type { TranscriptItem } from '../TranscriptItem'
import type { ScriptSection } from './ScriptSection'

/** A section before its words are known. */
export type SectionRecord = Omit<ScriptSection, 'paragraphs'>

/** Sorts ascending items into ascending paragraph and section starts (edit units), in one pass over each. */
export function groupSections(
  items: readonly TranscriptItem[],
  records: readonly SectionRecord[],
  paragraphTimes: readonly number[],
  projectDuration: number,
): ScriptSection[] {
  if (items.length === 0) return []
  const sections: ScriptSection[] = []
  let index = 0
  for (const paragraph of groupParagraphs(items, paragraphTimes, projectDuration)) {
    const paragraphStart = paragraph[0]?.start.editTime ?? 0
    const sectionEnd = records[index + 1]?.startTime ?? projectDuration
    const startsSection = sectionEnd <= paragraphStart
    if (startsSection) index++
    if (startsSection || sections.length === 0) {
      sections.push({ ...(records[index] ?? { startTime: 0 }), paragraphs: [paragraph] })
    } else {
      sections[sections.length - 1].paragraphs.push(paragraph)
    }
  }
  return sections
}

function groupParagraphs(
  items: readonly TranscriptItem[],
  paragraphTimes: readonly number[],
  projectDuration: number,
): TranscriptItem[][] {
  const paragraphs: TranscriptItem[][] = []
  let start = 0
  let next = 0
  for (let i = 1; i <= paragraphTimes.length; i++) {
    const boundary = paragraphTimes[i] ?? projectDuration
    while (next < items.length && items[next].start.editTime < boundary) next++
    if (next === items.length) break
    paragraphs.push(items.slice(start, next))
    start = next++
  }
  return [...paragraphs, items.slice(start)]
}
