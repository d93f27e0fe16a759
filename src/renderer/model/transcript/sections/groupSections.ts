import type { EditTime, EditUnits } from '../../../../engine/times'
import { keepList, keepRecord } from '../keepUnchanged'
import type { TranscriptItem } from '../TranscriptItem'
import type { Paragraph, ScriptSection } from './ScriptSection'

/** A section before its words are known. */
export type SectionRecord = Omit<ScriptSection, 'paragraphs'>

/** Sorts ascending items into ascending paragraph and section starts, in one pass over each. */
export function groupSections(
  items: readonly TranscriptItem[],
  records: readonly SectionRecord[],
  paragraphTimes: readonly EditTime[],
  projectDuration: EditUnits,
): ScriptSection[] {
  if (items.length === 0) return []
  const sections: (SectionRecord & { paragraphs: Paragraph[] })[] = []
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

/** The new sections, made of the old objects wherever those say the same. Each is known by its first word. */
export function keepUnchangedSections(
  sections: readonly ScriptSection[],
  oldSections: readonly ScriptSection[],
): ScriptSection[] {
  const sectionsByWord = new Map<TranscriptItem, ScriptSection>()
  const paragraphsByWord = new Map<TranscriptItem, Paragraph>()
  for (const section of oldSections) {
    sectionsByWord.set(section.paragraphs[0][0], section)
    for (const paragraph of section.paragraphs) paragraphsByWord.set(paragraph[0], paragraph)
  }
  return sections.map(section => {
    const old = sectionsByWord.get(section.paragraphs[0][0])
    const paragraphs = section.paragraphs.map(words => keepList(words, paragraphsByWord.get(words[0])))
    return keepRecord<ScriptSection>(
      { ...section, paragraphs: keepList<readonly Paragraph[]>(paragraphs, old?.paragraphs) },
      old,
    )
  })
}

function groupParagraphs(
  items: readonly TranscriptItem[],
  paragraphTimes: readonly EditTime[],
  projectDuration: EditUnits,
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
