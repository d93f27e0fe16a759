import { err, ok, type Result } from 'neverthrow'
import type { KeyframeTrack, Project } from '../../../../engine/Fenra'
import type { EditTime, EditUnits } from '../../../../engine/times'
import { createHashForString } from '../../../foundation/values/hash'
import { strings } from '../../../resources/strings'
import {
  findSectionGeometryAtTime,
  type SectionGeometry,
  SectionGeometryUpdater,
} from '../lines/SectionGeometry'
import type { Transcript } from '../Transcript'
import type { TranscriptItem } from '../TranscriptItem'
import { describePart } from './describePart'
import { takesAllGeneratedSpeech } from './generatedSpeech'
import { groupSections, keepUnchangedSections, type SectionRecord } from './groupSections'
import {
  getParagraphText,
  getSectionItems,
  parseSectionFromKeyframeString,
  type ScriptSection,
  type SectionKeyframeData,
  stringifySectionKeyframeData,
} from './ScriptSection'
import { SectionStructure } from './SectionStructure'

type Items = readonly TranscriptItem[]

/** What scenes and paragraphs stand on in the engine's project. */
export type SectionTracks = Pick<
  Project,
  'sections' | 'paragraphs' | 'duration' | 'timesOfDeletionPoints' | 'getVisualMediaRangeTimesInRange'
>

/** Without a new time the section is to go away. */
export interface UpdatedSectionTime {
  originalSectionStartTime: EditTime
  newSectionStartTime: EditTime | null
}

/**
 * The document's scenes with their paragraphs of words. Where they start, and what the project remembers of each scene,
 * stands on the engine's two tracks; `sections` follows at the next refresh. A scene's start is a paragraph's start
 * too.
 */
export class SectionsModel {
  /** A new list after every refresh. */
  sections: readonly ScriptSection[] = []
  private readonly project: SectionTracks
  private readonly geometryUpdater = new SectionGeometryUpdater()
  // As of the last refresh. Data that is read anew would make its scene a changed one.
  private dataByText = new Map<string, SectionKeyframeData>()
  private undeleteTimes: readonly EditTime[] = []

  constructor(project: SectionTracks) {
    this.project = project
  }

  get sectionGeometries(): SectionGeometry[] {
    return this.geometryUpdater.sectionGeometries
  }

  get endIndex(): number {
    return this.project.duration
  }

  // --- Refresh

  updateSections(transcript: Transcript): void {
    const known = this.dataByText
    this.dataByText = new Map()
    const records = this.project.sections.allData().map(({ time, value }) => {
      const data = this.dataByText.get(value) ?? known.get(value) ?? parseSectionFromKeyframeString(value)
      this.dataByText.set(value, data)
      return { ...data, startTime: time }
    })
    this.undeleteTimes = this.project.timesOfDeletionPoints()
    const paragraphTimes = this.getParagraphTimes()
    this.sections = this.differentialUpdateSections(transcript.items, records, paragraphTimes, this.endIndex)
  }

  differentialUpdateSections(
    newItems: readonly TranscriptItem[],
    sectionData: readonly SectionRecord[],
    paragraphTimes: readonly EditTime[],
    projectDuration: EditUnits,
  ): ScriptSection[] {
    const sections = groupSections(newItems, sectionData, paragraphTimes, projectDuration)
    return keepUnchangedSections(sections, this.sections)
  }

  updateSectionGeometries(
    sections: readonly ScriptSection[],
    scriptingMode: boolean,
    sectionWidth: number,
  ): SectionGeometry[] {
    return this.geometryUpdater.differentialUpdateSectionGeometries(
      sections,
      scriptingMode,
      sectionWidth,
      this.undeleteTimes,
    )
  }

  // --- Starts

  getSectionTimes(): EditTime[] {
    return this.project.sections.keyframeTimes()
  }

  getParagraphTimes(): EditTime[] {
    return this.project.paragraphs.keyframeTimes()
  }

  getCurrentSectionStartTime(time: EditTime): EditTime | null {
    return this.project.sections.currentKeyframeTime(time)
  }

  getNextSectionStartTime(time: EditTime): EditTime | null {
    return this.project.sections.nextKeyframeTime(time)
  }

  /** Of the scene around this time: where the next one starts, or the end of the project. */
  getSectionEndTime(time: EditTime): EditTime {
    return this.getNextSectionStartTime(time) ?? this.endIndex
  }

  hasSectionAtTime(time: EditTime): boolean {
    return this.project.sections.hasKeyframeAtTime(time)
  }

  hasParagraphAtTime(time: EditTime): boolean {
    return this.project.paragraphs.hasKeyframeAtTime(time)
  }

  wordsAreInSameSection(a: TranscriptItem, b: TranscriptItem): boolean {
    return areUnderSameKeyframe(this.project.sections, a, b)
  }

  wordsAreInSameParagraph(a: TranscriptItem, b: TranscriptItem): boolean {
    return areUnderSameKeyframe(this.project.paragraphs, a, b)
  }

  /** Without data the new section takes over all that the surrounding one has, its title included. */
  addSectionAtTime(
    time: EditTime,
    data: SectionKeyframeData = this.getSectionKeyframeDataAtTime(time),
  ): void {
    this.project.sections.addKeyframeAtTime(time, stringifySectionKeyframeData(data))
    this.project.paragraphs.addKeyframeAtTime(time, '')
  }

  /** A second paragraph start at one place makes a section: that is Enter pressed twice. */
  addParagraphAtTime(time: EditTime): void {
    if (!this.hasParagraphAtTime(time)) {
      this.project.paragraphs.addKeyframeAtTime(time, '')
      return
    }
    if (this.hasSectionAtTime(time)) return
    this.splitSectionAndUpdateHash(time)
    const { ttsData, isTranscribed, isAligned } = this.getSectionKeyframeDataAtTime(time)
    this.addSectionAtTime(time, {
      ttsData,
      isTranscribed: isTranscribed || undefined,
      isAligned: isAligned || undefined,
    })
  }

  removeSectionAtTime(time: EditTime): void {
    this.project.sections.removeKeyframeAtTime(time)
  }

  removeParagraphAtTime(time: EditTime): void {
    this.project.paragraphs.removeKeyframeAtTime(time)
  }

  removeParagraphsInRange(startTime: EditTime, endTime: EditTime): void {
    for (const time of this.getParagraphTimes()) {
      if (startTime <= time && time < endTime) this.removeParagraphAtTime(time)
    }
  }

  /** Throws when there is no section to move, or one where it should go. */
  moveSection(sectionStartTime: EditTime, newSectionStartTime: EditTime): void {
    assertCanMove('section', this.project.sections, sectionStartTime, newSectionStartTime)
    const data = this.getSectionKeyframeDataAtTime(sectionStartTime)
    this.removeSectionAtTime(sectionStartTime)
    this.addSectionAtTime(newSectionStartTime, data)
  }

  moveParagraph(paragraphStartTime: EditTime, newParagraphStartTime: EditTime): void {
    assertCanMove('paragraph', this.project.paragraphs, paragraphStartTime, newParagraphStartTime)
    this.removeParagraphAtTime(paragraphStartTime)
    this.addParagraphAtTime(newParagraphStartTime)
  }

  /** For a word that no longer starts at `from`. A section that starts at `to` already stays. */
  moveStarts(from: EditTime, to: EditTime): void {
    const startsParagraph = this.hasParagraphAtTime(from)
    const data = this.hasSectionAtTime(from) ? this.getSectionKeyframeDataAtTime(from) : null
    this.removeSectionAtTime(from)
    this.removeParagraphAtTime(from)
    if (to >= this.endIndex) return
    if (data && !this.hasSectionAtTime(to)) this.addSectionAtTime(to, data)
    else if (startsParagraph && !this.hasParagraphAtTime(to)) this.addParagraphAtTime(to)
  }

  updateSectionAndParagraphTimes(
    updatedSectionTimes: readonly UpdatedSectionTime[],
    oldParagraphTimes: readonly EditTime[],
    newParagraphTimes: readonly EditTime[],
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

  /** Runs a rewrite of the words and keeps scenes and paragraphs on them: by the given moves, else by word. */
  withUpdatedSectionAndParagraphTimes(
    rewrite: () => Transcript,
    updatedSectionTimes?: readonly UpdatedSectionTime[],
    oldParagraphTimes?: readonly EditTime[],
    newParagraphTimes?: readonly EditTime[],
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
  splitSectionAndUpdateHash(splitTime: EditTime): void {
    const sectionStart = this.getCurrentSectionStartTime(splitTime)
    if (sectionStart === null) {
      console.warn('Cannot split section - no section found at split time')
      return
    }
    const scene: ScriptSection = {
      ...this.getSectionKeyframeDataAtTime(sectionStart),
      startTime: sectionStart,
      paragraphs: this.getSectionAtTime(sectionStart)?.paragraphs ?? [],
    }
    const items = getSectionItems(scene)
    const before = items.filter(item => item.start.editTime < splitTime)
    const after = items.slice(before.length)
    this.modifySectionAtTime(sectionStart, describePart(scene, before, after))
    this.addSectionAtTime(splitTime, describePart(scene, after, before))
  }

  /** All words belong to a scene, and a scene starts with a paragraph: otherwise words are shown in the wrong one. */
  completeSections(): void {
    if (this.project.duration === 0) return
    if (!this.hasSectionAtTime(0)) {
      const [first] = this.getSectionTimes()
      if (first === undefined) this.addSectionAtTime(0, {})
      else this.moveSection(first, 0)
    }
    for (const time of this.getSectionTimes()) {
      if (!this.hasParagraphAtTime(time)) this.addParagraphAtTime(time)
    }
  }

  // --- Data

  /** Of the section in force at the time. Data that can't be read counts as none. Shared, so change none of it. */
  getSectionKeyframeDataAtTime(time: EditTime): Readonly<SectionKeyframeData> {
    if (this.getCurrentSectionStartTime(time) === null) return {}
    try {
      const text = this.project.sections.valueAtTime(time)
      return this.dataByText.get(text) ?? parseSectionFromKeyframeString(text)
    } catch (error) {
      console.debug('Cannot read section data', error)
      return {}
    }
  }

  /** Whether the scene there is spoken by an AI voice. */
  hasVoiceAt(time: EditTime): boolean {
    return !!this.getSectionKeyframeDataAtTime(time).ttsData
  }

  getSectionKeyframeDataAtTimeDeepCopy(time: EditTime): SectionKeyframeData {
    return structuredClone(this.getSectionKeyframeDataAtTime(time))
  }

  modifySectionAtTime(time: EditTime, data: SectionKeyframeData): void {
    this.project.sections.modifyKeyframeAtTime(time, stringifySectionKeyframeData(data))
  }

  modifySectionKeyframeDataAtTime<Key extends keyof SectionKeyframeData>(
    time: EditTime,
    key: Key,
    value: SectionKeyframeData[Key],
  ): void {
    this.modifySectionAtTime(time, { ...this.getSectionKeyframeDataAtTime(time), [key]: value })
  }

  /** Of the section that holds the time. */
  modifySectionData<Key extends keyof SectionKeyframeData>(
    time: EditTime,
    key: Key,
    value: SectionKeyframeData[Key],
  ): void {
    const sectionStart = this.getCurrentSectionStartTime(time) ?? 0
    if (this.hasSectionAtTime(sectionStart)) this.modifySectionKeyframeDataAtTime(sectionStart, key, value)
    else console.error(`Cannot modify ${key} on section that does not exist. sectionStart: ${sectionStart}`)
  }

  addSectionData<Key extends keyof SectionKeyframeData>(
    time: EditTime,
    key: Key,
    value: SectionKeyframeData[Key],
  ): void {
    const sectionStart = this.getCurrentSectionStartTime(time) ?? 0
    if (this.hasSectionAtTime(sectionStart)) this.modifySectionKeyframeDataAtTime(sectionStart, key, value)
    else this.project.sections.addKeyframeAtTime(sectionStart, stringifySectionKeyframeData({ [key]: value }))
  }

  // --- Titles

  addSectionTitleAtTime(sectionStartTime: EditTime, title: string): void {
    this.modifySectionKeyframeDataAtTime(sectionStartTime, 'sectionTitle', title)
  }

  removeSectionTitleAtTime(sectionStartTime: EditTime): void {
    if (!this.getSectionKeyframeDataAtTime(sectionStartTime).sectionTitle) return
    this.modifySectionKeyframeDataAtTime(sectionStartTime, 'sectionTitle', undefined)
  }

  getCustomSectionTitle(sectionStartTime: EditTime): Result<string, undefined> {
    const { sectionTitle } = this.getSectionKeyframeDataAtTime(sectionStartTime)
    return sectionTitle ? ok(sectionTitle) : err(undefined)
  }

  getDefaultSectionTitle(sectionStartTime: EditTime, projectLanguage: string): string {
    const index = this.sections.findIndex(section => section.startTime === sectionStartTime)
    if (index === -1) {
      console.warn(`No section found at time ${sectionStartTime} to get default title`)
      return ''
    }
    const { defaultSceneNames } = strings
    return (defaultSceneNames[projectLanguage] ?? defaultSceneNames.en)(index + 1)
  }

  getSectionTitle(sectionStartTime: EditTime, projectLanguage: string): string {
    const custom = this.getCustomSectionTitle(sectionStartTime)
    return custom.isOk() ? custom.value : this.getDefaultSectionTitle(sectionStartTime, projectLanguage)
  }

  // --- Lookups

  /** The first section that starts at or after the time: callers pass a section's start. */
  getSectionAtTime(time: EditTime): ScriptSection | null {
    return this.sections.find(section => section.startTime >= time) ?? null
  }

  isStartOfAnySection(time: EditTime): boolean {
    return this.sections.some(section => section.startTime === time)
  }

  getSectionKeyframesDeepCopy(): (SectionKeyframeData & { startTime: EditTime })[] {
    return this.sections.map(({ startTime }) => ({
      ...this.getSectionKeyframeDataAtTimeDeepCopy(startTime),
      startTime,
    }))
  }

  getSectionItems(section: ScriptSection): TranscriptItem[] {
    return getSectionItems(section)
  }

  getSectionItemsAtTime(time: EditTime): TranscriptItem[] {
    const section = this.getSectionAtTime(time)
    return section ? getSectionItems(section) : []
  }

  getItemsForSectionAtTime(time: EditTime): TranscriptItem[] {
    return this.getSectionItemsAtTime(time)
  }

  getParagraphText(paragraph: readonly TranscriptItem[]): string {
    return getParagraphText(paragraph)
  }

  getSectionText(section: ScriptSection): string {
    return getParagraphText(getSectionItems(section))
  }

  getSectionTextAtTime(time: EditTime): string {
    return getParagraphText(this.getSectionItemsAtTime(time))
  }

  getHashForSection(time: EditTime): Result<string, string> {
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

  sectionHasVisual(time: EditTime): boolean {
    const start = this.getCurrentSectionStartTime(time) ?? 0
    const end = this.getSectionEndTime(time)
    return this.project.getVisualMediaRangeTimesInRange(start, end).length > 0
  }

  getItemsInLineForWord(word: TranscriptItem): TranscriptItem[] | null {
    const geometry = findSectionGeometryAtTime(this.sectionGeometries, word.start.userTime)
    const line = geometry?.lines.find(({ items }) => items.some(item => item.word.id === word.id))
    return line?.items.map(item => item.word) ?? null
  }

  shouldDeleteTtsSection(itemsToDelete: Items, allTranscriptItems: Items): boolean {
    return takesAllGeneratedSpeech(this.sections, itemsToDelete, allTranscriptItems)
  }
}

function areUnderSameKeyframe(track: KeyframeTrack, a: TranscriptItem, b: TranscriptItem): boolean {
  return track.currentKeyframeTime(a.start.editTime) === track.currentKeyframeTime(b.start.editTime)
}

function assertCanMove(kind: string, track: KeyframeTrack, from: EditTime, to: EditTime): void {
  const action = `Cannot move ${kind} from time ${from} to ${to}`
  if (!track.hasKeyframeAtTime(from)) throw new Error(`${action} since no ${kind} was found`)
  if (track.hasKeyframeAtTime(to)) throw new Error(`${action} since there is already a ${kind} at ${to}`)
}
