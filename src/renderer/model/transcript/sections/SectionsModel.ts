import { err, ok, type Result } from 'neverthrow'
import { createHashForString } from '../../../foundation/values/hash'
import { strings } from '../../../resources/strings'
import {
  findSectionGeometryAtTime,
  type SectionGeometry,
  SectionGeometryUpdater,
} from '../lines/SectionGeometry'
import type { Transcript } from '../Transcript'
import { TranscriptItem } from '../TranscriptItem'
import { splitBySentences } from '../text/sentenceSplitting'
import { groupSections, type SectionRecord } from './groupSections'
import {
  getParagraphText,
  getSectionItems,
  parseSectionFromKeyframeString,
  type ScriptSection,
  type SectionKeyframeData,
} from './ScriptSection'
import { SectionKeyframes, type UpdatedSectionTime } from './SectionKeyframes'
import { SectionStructure } from './SectionStructure'

/** The document's scenes with their paragraphs of words, made anew from the engine's tracks on every refresh. */
export class SectionsModel extends SectionKeyframes {
  sections: readonly ScriptSection[] = []
  private readonly geometryUpdater = new SectionGeometryUpdater()

  get sectionGeometries(): SectionGeometry[] {
    return this.geometryUpdater.sectionGeometries
  }

  get endIndex(): number {
    return this.project.duration
  }

  // --- Refresh

  updateSections(transcript: Transcript): void {
    const records = this.project.sections
      .allData()
      .map(({ time, value }) => ({ ...parseSectionFromKeyframeString(value), startTime: time }))
    const paragraphTimes = this.getParagraphTimes()
    this.sections = this.differentialUpdateSections(transcript.items, records, paragraphTimes, this.endIndex)
  }

  differentialUpdateSections(
    newItems: readonly TranscriptItem[],
    sectionData: readonly SectionRecord[],
    paragraphTimes: readonly number[],
    projectDuration: number,
  ): ScriptSection[] {
    return groupSections(newItems, sectionData, paragraphTimes, projectDuration)
  }

  updateSectionGeometries(
    sections: readonly ScriptSection[],
    scriptingMode: boolean,
    sectionWidth: number,
  ): SectionGeometry[] {
    return this.geometryUpdater.differentialUpdateSectionGeometries(sections, scriptingMode, sectionWidth)
  }

  /** Runs a rewrite of the words and keeps scenes and paragraphs on them: by the given moves, else by word. */
  withUpdatedSectionAndParagraphTimes(
    rewrite: () => Transcript,
    updatedSectionTimes?: readonly UpdatedSectionTime[],
    oldParagraphTimes?: readonly number[],
    newParagraphTimes?: readonly number[],
  ): void {
    if (updatedSectionTimes && oldParagraphTimes && newParagraphTimes) {
      const transcript = rewrite()
      this.updateSectionAndParagraphTimes(updatedSectionTimes, oldParagraphTimes, newParagraphTimes)
      this.updateSections(transcript)
      return
    }
    const structure = new SectionStructure(this.sections, this.getSectionKeyframeDataAtTime(0))
    for (const time of this.getParagraphTimes()) this.removeParagraphAtTime(time)
    for (const time of this.getSectionTimes()) this.removeSectionAtTime(time)
    const transcript = rewrite()
    structure.restore(transcript, this.project)
    this.updateSections(transcript)
  }

  /** Both halves keep the voice, and know which of their sentences it has already spoken. */
  splitSectionAndUpdateHash(splitTime: number): void {
    const sectionStart = this.getCurrentSectionStartTime(splitTime)
    if (sectionStart === null) {
      console.warn('Cannot split section - no section found at split time')
      return
    }
    const data = this.getSectionKeyframeDataAtTime(sectionStart)
    const items = this.getSectionItemsAtTime(sectionStart)
    const isBefore = (item: TranscriptItem) => item.start.editTime < splitTime
    const before = items.filter(isBefore)
    const after = items.filter(item => !isBefore(item))
    if (data.ttsData && before.length > 0) {
      data.ttsData = { ...data.ttsData, sentenceHashes: hashSentences(before) }
      this.modifySectionAtTime(sectionStart, data)
    }
    if (data.ttsData && after.length > 0) {
      data.ttsData = { ...data.ttsData, sentenceHashes: hashSentences(after) }
    }
    this.addSectionAtTime(splitTime, data)
  }

  // --- Titles

  getCustomSectionTitle(sectionStartTime: number): Result<string, undefined> {
    const { sectionTitle } = this.getSectionKeyframeDataAtTime(sectionStartTime)
    return sectionTitle ? ok(sectionTitle) : err(undefined)
  }

  getDefaultSectionTitle(sectionStartTime: number, projectLanguage: string): string {
    const index = this.sections.findIndex(section => section.startTime === sectionStartTime)
    if (index === -1) {
      console.warn(`No section found at time ${sectionStartTime} to get default title`)
      return ''
    }
    const { defaultSceneNames } = strings
    return (defaultSceneNames[projectLanguage] ?? defaultSceneNames.en)(index + 1)
  }

  getSectionTitle(sectionStartTime: number, projectLanguage: string): string {
    const custom = this.getCustomSectionTitle(sectionStartTime)
    return custom.isOk() ? custom.value : this.getDefaultSectionTitle(sectionStartTime, projectLanguage)
  }

  // --- Lookups

  /** The first section that starts at or after the time: callers pass a section's start. */
  getSectionAtTime(time: number): ScriptSection | null {
    return this.sections.find(section => section.startTime >= time) ?? null
  }

  isStartOfAnySection(time: number): boolean {
    return this.sections.some(section => section.startTime === time)
  }

  getSectionKeyframesDeepCopy(): (SectionKeyframeData & { startTime: number })[] {
    return this.sections.map(({ startTime }) => ({
      ...this.getSectionKeyframeDataAtTimeDeepCopy(startTime),
      startTime,
    }))
  }

  getSectionItems(section: ScriptSection): TranscriptItem[] {
    return getSectionItems(section)
  }

  getSectionItemsAtTime(time: number): TranscriptItem[] {
    const section = this.getSectionAtTime(time)
    return section ? getSectionItems(section) : []
  }

  getItemsForSectionAtTime(time: number): TranscriptItem[] {
    return this.getSectionItemsAtTime(time)
  }

  getParagraphText(paragraph: readonly TranscriptItem[]): string {
    return getParagraphText(paragraph)
  }

  getSectionText(section: ScriptSection): string {
    return getParagraphText(getSectionItems(section))
  }

  getSectionTextAtTime(time: number): string {
    return getParagraphText(this.getSectionItemsAtTime(time))
  }

  getHashForSection(time: number): Result<string, string> {
    const section = this.getSectionAtTime(time)
    return section
      ? ok(createHashForString(this.getSectionText(section)))
      : err(strings.errorMessage.hashingError)
  }

  isAllSilence(section: ScriptSection): boolean {
    return getSectionItems(section).every(item => item.scriptOnly || (item.hasSilence && !item.hasNonSilence))
  }

  hasDisplayText(section: ScriptSection): boolean {
    return getSectionItems(section).some(item => item.displayText !== '')
  }

  sectionHasVisual(time: number): boolean {
    const start = this.getCurrentSectionStartTime(time) ?? 0
    const end = this.getNextSectionStartTime(time) ?? this.endIndex
    return this.project.getVisualMediaRangeTimesInRange(start, end).length > 0
  }

  getItemsInLineForWord(word: TranscriptItem): TranscriptItem[] | null {
    const geometry = findSectionGeometryAtTime(this.sectionGeometries, word.start.userTime)
    const line = geometry?.lines.find(({ items }) => items.some(item => item.word.id === word.id))
    return line?.items.map(item => item.word) ?? null
  }

  /** Whether a deletion takes the project's whole generated speech, so that nothing of it is worth an undelete. */
  shouldDeleteTtsSection(
    itemsToDelete: readonly TranscriptItem[],
    allTranscriptItems: readonly TranscriptItem[],
  ): boolean {
    const firstToDelete = itemsToDelete[0]
    if (firstToDelete?.start.editTime !== 0) return false
    const section = this.sections.findLast(({ startTime }) => startTime <= firstToDelete.start.editTime)
    const sectionItems = section ? getSectionItems(section) : []
    const lastInSection = sectionItems.at(-1)
    if (!section?.ttsData || !lastInSection || lastInSection.end.editTime === 0) return false

    const deletedIds = new Set(itemsToDelete.map(item => item.id))
    const goes = (item: TranscriptItem) =>
      item.isPlaceholder || (item.displayText !== '' && deletedIds.has(item.id))
    if (!sectionItems.every(goes) || sectionItems[0].id !== firstToDelete.id) return false
    const staysInSection = itemsToDelete[itemsToDelete.length - 1].end.editTime <= lastInSection.end.editTime
    return (staysInSection && this.sections.length === 1) || allTranscriptItems.every(goes)
  }
}

function hashSentences(items: readonly TranscriptItem[]): string[] {
  return splitBySentences(items, 1).map(sentence =>
    createHashForString(TranscriptItem.itemsToString(sentence)),
  )
}
