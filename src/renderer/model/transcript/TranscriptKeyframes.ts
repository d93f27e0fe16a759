import type { Project, TextKeyframe, TrackReading } from '../../../engine/Fenra'
import { findFirstIndex } from './findFirstIndex'
import type { SilencedRange, SilenceFlags } from './pauses/silences'
import { timeRangeHasSilenceOrNonsilence } from './pauses/silences'
import { getTranscriptFromFenra } from './readTranscript'
import { SectionsModel } from './sections/SectionsModel'
import type { Transcript } from './Transcript'
import type { TranscriptItem } from './TranscriptItem'
import { VerboloTime } from './VerboloTime'

/** What words stand on in the engine's project: three tracks, and the timeline that moves them along with the sound. */
export type TranscriptProject = Pick<
  Project,
  | 'editRate'
  | 'duration'
  | 'transcription'
  | 'sections'
  | 'paragraphs'
  | 'getVisualMediaRangeTimesInRange'
  | 'rippleDelete'
  | 'rippleInsertSilence'
>

interface SilenceSource {
  getSilencedRanges(): readonly SilencedRange[]
}

/**
 * The project's words. They live as keyframes on the engine's transcription track, so that ripple edits, undo and
 * saving carry them along with the sound: one keyframe where each word starts, none where it ends. An edit writes
 * keyframes; the next rebuild makes the transcript from them. Times are edit units.
 */
export class TranscriptKeyframes {
  /** Replaced as a whole, never changed. */
  transcript: Transcript
  silencedRanges: readonly SilencedRange[] = []
  readonly sectionsModel: SectionsModel
  protected readonly project: TranscriptProject
  private readonly volumeModel: SilenceSource
  /** What these items were made from. */
  private lastReading: { items: readonly TranscriptItem[]; reading: TrackReading } | null = null

  /** Without a transcript, the one on the engine's track is read. */
  constructor(project: TranscriptProject, volumeModel: SilenceSource, transcript?: Transcript) {
    this.project = project
    this.volumeModel = volumeModel
    this.transcript = transcript ?? getTranscriptFromFenra(project)
    this.sectionsModel = new SectionsModel(project)
  }

  /** Seconds. */
  get duration(): number {
    return this.transcript.end
  }

  // --- Reading

  /** Brings words, their silences, scenes and paragraphs in line with the engine's project. */
  updateTranscriptFromFenra(reuseObjectReferences: boolean): Transcript {
    const { items } = this.transcript
    const known = this.lastReading?.items === items ? this.lastReading.reading : undefined
    const reading = this.project.transcription.readChanges(known)
    const transcript = getTranscriptFromFenra(this.project, items, reuseObjectReferences, reading)
    this.silencedRanges = this.volumeModel.getSilencedRanges()
    this.transcript = transcript.doSilences(this.silencedRanges)
    this.lastReading = { items: this.transcript.items, reading }
    this.sectionsModel.updateSections(this.transcript)
    return this.transcript
  }

  getTranscript(oldTranscriptItems: readonly TranscriptItem[], reuseObjectReferences: boolean): Transcript {
    return getTranscriptFromFenra(this.project, oldTranscriptItems, reuseObjectReferences)
  }

  getRawTranscriptData(): readonly TextKeyframe[] {
    return this.project.transcription.allData()
  }

  hasSilenceOrNonsilence(startTime: number, endTime: number): SilenceFlags {
    return timeRangeHasSilenceOrNonsilence(startTime, endTime, this.silencedRanges)
  }

  // --- Writing

  writeTranscriptToFenraModel(): void {
    const { last } = this.transcript
    const { duration, editRate } = this.project
    if (last && last.end.editTime < duration) {
      const seconds = VerboloTime.getUserTimeFromEditTime(duration, editRate)
      console.warn(
        `Warning, there is space in transcript between last item and project duration. Last transcript item will be padded to fill in remaining space in transcript. (End time will change from ${last.end.userTime}s to ${seconds}s)`,
      )
    }
    for (const item of this.transcript.items) this.addItem(item)
  }

  addTranscriptionKeyframe(time: number, data: string): void {
    if (this.project.transcription.hasKeyframeAtTime(time)) {
      this.project.transcription.modifyKeyframeAtTime(time, data)
    } else {
      this.project.transcription.addKeyframeAtTime(time, data)
    }
  }

  protected addItem(item: TranscriptItem): void {
    this.addTranscriptionKeyframe(item.start.editTime, item.toFenraDataString())
  }

  clearTranscript(): void {
    this.clearTranscriptInRange(Number.NEGATIVE_INFINITY, Number.POSITIVE_INFINITY)
  }

  clearTranscriptInRange(startEditTime: number, endEditTime: number): void {
    for (const time of this.project.transcription.keyframeTimes()) {
      if (startEditTime <= time && time < endEditTime) this.project.transcription.removeKeyframeAtTime(time)
    }
  }

  clearAllKeyframesAtTime(time: number): void {
    this.project.transcription.removeKeyframeAtTime(time)
    this.sectionsModel.removeSectionAtTime(time)
    this.sectionsModel.removeParagraphAtTime(time)
  }

  /** For a range that gets new content: neither words nor scenes of the old one remain. */
  clearAllScriptingKeyframesInRange(startTime: number, endTime: number): void {
    for (const item of this.transcript.findWordsEditTime(startTime, endTime)) {
      this.clearAllKeyframesAtTime(item.start.editTime)
    }
  }

  mergeWordIntoPreviousWord(timestamp: number): void {
    this.project.transcription.removeKeyframeAtTime(timestamp)
  }

  // --- Identity: an item with a new id is a new one for every cache that is keyed by ids

  touchItems(startTime: number, endTime: number, includeEdges: boolean): TranscriptItem[] {
    return this.touch(
      this.transcript.items.filter(({ start, end }) =>
        includeEdges
          ? endTime >= start.editTime && startTime <= end.editTime
          : endTime > start.editTime && startTime < end.editTime,
      ),
    )
  }

  touchItemsOnEdges(startTime: number, endTime: number): TranscriptItem[] {
    const reaches = ({ start, end }: TranscriptItem, time: number) =>
      start.editTime <= time && time <= end.editTime
    return this.touch(
      this.transcript.items.filter(item => reaches(item, startTime) || reaches(item, endTime)),
    )
  }

  /** Copied words carry the ids of the words that they were copied from. */
  touchDuplicateItems(): TranscriptItem[] {
    const ids = new Set<string>()
    const duplicates = this.transcript.items.filter(({ id }) => {
      const isKnown = ids.has(id)
      ids.add(id)
      return isKnown
    })
    return this.touch(duplicates)
  }

  private touch(items: TranscriptItem[]): TranscriptItem[] {
    for (const item of items) this.addItem(item.modifiedCopyWithNewId())
    return items
  }

  /** Joins the two halves that an edit inside one word left. */
  deleteRedundantWordIfNecessary(time: number): void {
    const { items } = this.transcript
    const index = items.findIndex(({ start }) => start.editTime >= time)
    if (index > 0 && items[index].id === items[index - 1].id) {
      this.mergeWordIntoPreviousWord(items[index].start.editTime)
    }
  }

  // --- What a scene's words say about its transcription

  doesSectionHaveTranscriptKeyframes(sectionStartTime: number): boolean {
    return this.sectionHasItem(sectionStartTime, item => item.isValid)
  }

  doesSectionHaveScriptTranscriptItems(sectionStartTime: number): boolean {
    return this.sectionHasItem(sectionStartTime, item => item.scriptOnly)
  }

  doesSectionHaveNonSpaceScriptTranscriptItems(sectionStartTime: number): boolean {
    return this.sectionHasItem(sectionStartTime, item => item.scriptOnly && item.displayText !== '')
  }

  doesSectionHaveIncompleteTranscript(sectionStartTime: number): boolean {
    const { isTranscribed } = this.sectionsModel.getSectionKeyframeDataAtTime(sectionStartTime)
    return !isTranscribed && this.doesSectionHaveTranscriptKeyframes(sectionStartTime)
  }

  getSectionTimesWithTranscriptByScanning(): number[] {
    return this.sectionsModel.getSectionTimes().filter(time => this.doesSectionHaveTranscriptKeyframes(time))
  }

  getSectionTimesWithoutTranscriptByScanning(): number[] {
    return this.sectionsModel.getSectionTimes().filter(time => !this.doesSectionHaveTranscriptKeyframes(time))
  }

  getSectionsWithoutTranscriptFromMetadata() {
    return this.sectionsModel
      .getSectionTimes()
      .filter(time => !this.sectionsModel.getSectionKeyframeDataAtTime(time).isTranscribed)
      .map(time => this.sectionsModel.getSectionAtTime(time))
      .filter(section => section !== null)
  }

  setSectionTranscriptionMetadataInRange(
    startTime: number,
    endTime: number,
    didTranscribe: boolean,
    didAlign: boolean,
    hasTranscriptScrunch?: boolean,
  ): void {
    for (const time of this.sectionsModel.getSectionTimes()) {
      if (time < startTime || time >= endTime) continue
      const data = this.sectionsModel.getSectionKeyframeDataAtTimeDeepCopy(time)
      data.isTranscribed = didTranscribe
      data.isAligned = didAlign
      if (hasTranscriptScrunch !== undefined) data.hasTranscriptScrunch = hasTranscriptScrunch
      this.sectionsModel.modifySectionAtTime(time, data)
    }
    this.updateTranscriptFromFenra(false)
  }

  /** Goes through the section's own items only: all sections are asked in a row. */
  private sectionHasItem(sectionStartTime: number, test: (item: TranscriptItem) => boolean): boolean {
    const { items } = this.transcript
    const sectionEnd =
      this.sectionsModel.getNextSectionStartTime(sectionStartTime) ?? Number.POSITIVE_INFINITY
    const first = findFirstIndex(items, ({ start }) => start.editTime >= sectionStartTime)
    for (let i = first; i < items.length && items[i].start.editTime < sectionEnd; i++) {
      if (test(items[i])) return true
    }
    return false
  }
}
