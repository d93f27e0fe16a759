import type { Transcript } from '../Transcript'
import {
  type ScriptSection,
  type SectionKeyframeData,
  sectionToSectionKeyframe,
  stringifySectionKeyframeData,
} from './ScriptSection'
import type { SectionTracks } from './SectionsModel'

/**
 * Remembers which word each scene and paragraph starts with, to put them back on those words after a rewrite of the
 * transcript. Those whose first word is gone are dropped, except the project's first scene, which stays at 0.
 */
export class SectionStructure {
  private readonly firstSectionData: SectionKeyframeData
  private readonly sections: { wordId: string; data: SectionKeyframeData }[] = []
  private readonly paragraphWordIds: string[] = []

  constructor(sections: readonly ScriptSection[], firstSectionData: SectionKeyframeData) {
    this.firstSectionData = firstSectionData
    for (const section of sections) {
      const [firstParagraph, ...otherParagraphs] = section.paragraphs
      const firstWord = firstParagraph[0]
      if (firstWord && section.startTime > 0) {
        this.sections.push({ wordId: firstWord.id, data: sectionToSectionKeyframe(section) })
        this.paragraphWordIds.push(firstWord.id)
      }
      for (const [word] of otherParagraphs) this.paragraphWordIds.push(word.id)
    }
  }

  restore(transcript: Transcript, tracks: Pick<SectionTracks, 'sections' | 'paragraphs'>): void {
    const startTimes = new Map<string, number>()
    for (const { id, start } of transcript.items) {
      if (!startTimes.has(id)) startTimes.set(id, start.editTime)
    }
    const dataByTime = new Map([[0, this.firstSectionData]])
    for (const { wordId, data } of this.sections) {
      const time = startTimes.get(wordId)
      if (time !== undefined) dataByTime.set(time, data)
    }
    const paragraphTimes = new Set([0])
    for (const wordId of this.paragraphWordIds) {
      const time = startTimes.get(wordId)
      if (time !== undefined) paragraphTimes.add(time)
    }
    for (const [time, data] of dataByTime) {
      tracks.sections.addKeyframeAtTime(time, stringifySectionKeyframeData(data))
    }
    for (const time of paragraphTimes) tracks.paragraphs.addKeyframeAtTime(time, '')
  }
}
