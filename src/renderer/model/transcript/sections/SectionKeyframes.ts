import type { KeyframeTrack, Project } from '../../../../engine/Fenra'
import type { TranscriptItem } from '../TranscriptItem'
import {
  parseSectionFromKeyframeString,
  type SectionKeyframeData,
  stringifySectionKeyframeData,
} from './ScriptSection'

/** What scenes and paragraphs stand on in the engine's project. */
export type SectionTracks = Pick<
  Project,
  'sections' | 'paragraphs' | 'duration' | 'getVisualMediaRangeTimesInRange'
>

/** Edit units. Without a new time the section is to go away. */
export interface UpdatedSectionTime {
  originalSectionStartTime: number
  newSectionStartTime: number | null
}

/**
 * Where scenes and paragraphs start, and what the project remembers of each scene, on the engine's two tracks. A
 * scene's start is a paragraph's start too. Times are edit units.
 */
export class SectionKeyframes {
  protected readonly project: SectionTracks

  constructor(project: SectionTracks) {
    this.project = project
  }

  // --- Starts

  getSectionTimes(): number[] {
    return this.project.sections.keyframeTimes()
  }

  getParagraphTimes(): number[] {
    return this.project.paragraphs.keyframeTimes()
  }

  getCurrentSectionStartTime(time: number): number | null {
    return this.project.sections.currentKeyframeTime(time)
  }

  getNextSectionStartTime(time: number): number | null {
    return this.project.sections.nextKeyframeTime(time)
  }

  hasSectionAtTime(time: number): boolean {
    return this.project.sections.hasKeyframeAtTime(time)
  }

  hasParagraphAtTime(time: number): boolean {
    return this.project.paragraphs.hasKeyframeAtTime(time)
  }

  wordsAreInSameSection(a: TranscriptItem, b: TranscriptItem): boolean {
    return areUnderSameKeyframe(this.project.sections, a, b)
  }

  wordsAreInSameParagraph(a: TranscriptItem, b: TranscriptItem): boolean {
    return areUnderSameKeyframe(this.project.paragraphs, a, b)
  }

  /** Without data the new section takes over all that the surrounding one has, its title included. */
  addSectionAtTime(time: number, data: SectionKeyframeData = this.getSectionKeyframeDataAtTime(time)): void {
    this.project.sections.addKeyframeAtTime(time, stringifySectionKeyframeData(data))
    this.project.paragraphs.addKeyframeAtTime(time, '')
  }

  /** A second paragraph start at one place makes a section: that is Enter pressed twice. */
  addParagraphAtTime(time: number): void {
    if (!this.hasParagraphAtTime(time)) {
      this.project.paragraphs.addKeyframeAtTime(time, '')
      return
    }
    if (this.hasSectionAtTime(time)) return
    const { ttsData, isTranscribed, isAligned } = this.getSectionKeyframeDataAtTime(time)
    const data: SectionKeyframeData = {
      ttsData: ttsData && { config: ttsData.config, sentenceHashes: [] },
      isTranscribed: isTranscribed || undefined,
      isAligned: isAligned || undefined,
    }
    this.project.sections.addKeyframeAtTime(time, stringifySectionKeyframeData(data))
  }

  removeSectionAtTime(time: number): void {
    this.project.sections.removeKeyframeAtTime(time)
  }

  removeParagraphAtTime(time: number): void {
    this.project.paragraphs.removeKeyframeAtTime(time)
  }

  removeParagraphsInRange(startTime: number, endTime: number): void {
    for (const time of this.getParagraphTimes()) {
      if (startTime <= time && time < endTime) this.removeParagraphAtTime(time)
    }
  }

  /** Throws when there is no section to move, or one where it should go. */
  moveSection(sectionStartTime: number, newSectionStartTime: number): void {
    assertCanMove('section', this.project.sections, sectionStartTime, newSectionStartTime)
    const data = this.getSectionKeyframeDataAtTime(sectionStartTime)
    this.removeSectionAtTime(sectionStartTime)
    this.addSectionAtTime(newSectionStartTime, data)
  }

  moveParagraph(paragraphStartTime: number, newParagraphStartTime: number): void {
    assertCanMove('paragraph', this.project.paragraphs, paragraphStartTime, newParagraphStartTime)
    this.removeParagraphAtTime(paragraphStartTime)
    this.addParagraphAtTime(newParagraphStartTime)
  }

  updateSectionAndParagraphTimes(
    updatedSectionTimes: readonly UpdatedSectionTime[],
    oldParagraphTimes: readonly number[],
    newParagraphTimes: readonly number[],
  ): void {
    for (const { originalSectionStartTime, newSectionStartTime } of updatedSectionTimes) {
      if (newSectionStartTime === null) this.removeSectionAtTime(originalSectionStartTime)
      else if (newSectionStartTime !== originalSectionStartTime) {
        this.moveSection(originalSectionStartTime, newSectionStartTime)
      }
    }
    for (const time of oldParagraphTimes) this.removeParagraphAtTime(time)
    // A time added twice would make a scene.
    for (const time of new Set(newParagraphTimes)) this.addParagraphAtTime(time)
  }

  // --- Data

  /** Of the section in force at the time. Data that can't be read counts as none. */
  getSectionKeyframeDataAtTime(time: number): SectionKeyframeData {
    if (this.getCurrentSectionStartTime(time) === null) return {}
    try {
      return parseSectionFromKeyframeString(this.project.sections.valueAtTime(time))
    } catch (error) {
      console.debug('Cannot read section data', error)
      return {}
    }
  }

  /** Every call reads anew, so no two callers hold the same record. */
  getSectionKeyframeDataAtTimeDeepCopy(time: number): SectionKeyframeData {
    return this.getSectionKeyframeDataAtTime(time)
  }

  modifySectionAtTime(time: number, data: SectionKeyframeData): void {
    this.project.sections.modifyKeyframeAtTime(time, stringifySectionKeyframeData(data))
  }

  modifySectionKeyframeDataAtTime<Key extends keyof SectionKeyframeData>(
    time: number,
    key: Key,
    value: SectionKeyframeData[Key],
  ): void {
    this.modifySectionAtTime(time, { ...this.getSectionKeyframeDataAtTime(time), [key]: value })
  }

  /** Of the section that holds the time. */
  modifySectionData<Key extends keyof SectionKeyframeData>(
    time: number,
    key: Key,
    value: SectionKeyframeData[Key],
  ): void {
    const sectionStart = this.getCurrentSectionStartTime(time) ?? 0
    if (this.hasSectionAtTime(sectionStart)) this.modifySectionKeyframeDataAtTime(sectionStart, key, value)
    else console.error(`Cannot modify ${key} on section that does not exist. sectionStart: ${sectionStart}`)
  }

  addSectionData<Key extends keyof SectionKeyframeData>(
    time: number,
    key: Key,
    value: SectionKeyframeData[Key],
  ): void {
    const sectionStart = this.getCurrentSectionStartTime(time) ?? 0
    if (this.hasSectionAtTime(sectionStart)) this.modifySectionKeyframeDataAtTime(sectionStart, key, value)
    else this.project.sections.addKeyframeAtTime(sectionStart, stringifySectionKeyframeData({ [key]: value }))
  }

  addSectionTitleAtTime(sectionStartTime: number, title: string): void {
    this.modifySectionKeyframeDataAtTime(sectionStartTime, 'sectionTitle', title)
  }

  removeSectionTitleAtTime(sectionStartTime: number): void {
    if (!this.getSectionKeyframeDataAtTime(sectionStartTime).sectionTitle) return
    this.modifySectionKeyframeDataAtTime(sectionStartTime, 'sectionTitle', undefined)
  }
}

function areUnderSameKeyframe(track: KeyframeTrack, a: TranscriptItem, b: TranscriptItem): boolean {
  return track.currentKeyframeTime(a.start.editTime) === track.currentKeyframeTime(b.start.editTime)
}

function assertCanMove(kind: string, track: KeyframeTrack, from: number, to: number): void {
  const action = `Cannot move ${kind} from time ${from} to ${to}`
  if (!track.hasKeyframeAtTime(from)) throw new Error(`${action} since no ${kind} was found`)
  if (track.hasKeyframeAtTime(to)) throw new Error(`${action} since there is already a ${kind} at ${to}`)
}
