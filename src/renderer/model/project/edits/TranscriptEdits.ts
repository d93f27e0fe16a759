import type { EditTime, Seconds } from '../../../../engine/times'
import { PauseProcessor, type ProcessedPauses } from '../../transcript/pauses/PauseProcessor'
import { findSwallowedMarks, type SentenceMarks } from '../../transcript/pauses/sentenceMarks'
import type { UpdatedSectionTime } from '../../transcript/sections/SectionsModel'
import type { Transcript } from '../../transcript/Transcript'
import { TranscriptItem } from '../../transcript/TranscriptItem'
import { TranscriptModel } from '../../transcript/TranscriptModel'
import { VerboloTime } from '../../transcript/VerboloTime'
import type { AudioEdits } from './AudioEdits'
import type { EditedProject } from './EditedProject'

type Items = readonly TranscriptItem[]

/** Where scenes and paragraphs are to start afterwards; without all three they stay with their words. */
type StartUpdates = [
  updatedSectionTimes?: readonly UpdatedSectionTime[],
  oldParagraphTimes?: readonly EditTime[],
  newParagraphTimes?: readonly EditTime[],
]

interface TranscriptProject extends EditedProject {
  readonly audioEdits: Pick<AudioEdits, 'splitWordAround'>
}

/**
 * Puts recognised words in the place of others, and cleans up pauses and paragraphs. The cleaning
 * belongs to whatever made it necessary, so it joins the undo step before.
 */
export class TranscriptEdits {
  private readonly project: TranscriptProject

  constructor(project: TranscriptProject) {
    this.project = project
  }

  replaceTranscript(transcript: Transcript, addToUndoStack: boolean, ...startUpdates: StartUpdates): void {
    this.project.update(
      () => this.project.transcriptModel.replaceTranscript(transcript, ...startUpdates),
      addToUndoStack,
    )
  }

  /**
   * The items carry times of the project. What they leave free of the range becomes a pause. Words that the project
   * holds already stay as they are; all others get new ids.
   */
  replaceTranscriptPartial(
    items: Items,
    startSeconds: Seconds,
    endSeconds: Seconds,
    addToUndoStack: boolean,
    ...startUpdates: StartUpdates
  ): void {
    if (items.length === 0) return
    const { audioEdits, audioModel, transcript, transcriptModel } = this.project
    const { transcription } = audioModel.csProject
    const start = this.project.editIndex(startSeconds)
    const end = this.project.editIndex(endSeconds)
    this.project.update(() => {
      audioEdits.splitWordAround(start)
      audioEdits.splitWordAround(end)
      const [from, to] = [items[0].start.editTime, items[items.length - 1].end.editTime]
      const oldItems = new Set(transcript.findWordsTouchingEditTime(from, to))
      const keptTimes = new Set(items.filter(item => oldItems.has(item)).map(item => item.start.editTime))
      for (const time of transcription.keyframeTimes()) {
        if (start <= time && time < end && !keptTimes.has(time)) transcription.removeKeyframeAtTime(time)
      }
      const newItems = items.filter(item => !oldItems.has(item)).map(item => item.modifiedCopyWithNewId())
      transcriptModel.rippleInsert(0, [...newItems, ...this.makePausesAround(items, start, end)])
      const [updatedSectionTimes, oldParagraphTimes, newParagraphTimes] = startUpdates
      if (updatedSectionTimes && oldParagraphTimes && newParagraphTimes) {
        transcriptModel.sectionsModel.updateSectionAndParagraphTimes(
          updatedSectionTimes,
          oldParagraphTimes,
          newParagraphTimes,
        )
      }
    }, addToUndoStack)
  }

  /**
   * Gives some neighbouring words new starts; those that aren't among the moved ones are gone. Scenes and paragraphs
   * stay with their words, as in `replaceTranscript`, which is slow on hours of speech.
   */
  moveWordStarts(words: Items, movedWords: Items): void {
    const { transcriptModel } = this.project
    const { sectionsModel } = transcriptModel
    const changes = words
      .map(({ id, start }) => ({ time: start.editTime, moved: movedWords.find(word => word.id === id) }))
      .filter(({ time, moved }) => moved?.start.editTime !== time)
      .map(change => ({
        ...change,
        startsParagraph: sectionsModel.hasParagraphAtTime(change.time),
        scene:
          sectionsModel.hasSectionAtTime(change.time) &&
          sectionsModel.getSectionKeyframeDataAtTime(change.time),
      }))
    this.project.update(() => {
      // The first scene stays, whatever becomes of its first word.
      for (const { time } of changes) if (time > 0) transcriptModel.clearAllKeyframesAtTime(time)
      for (const { moved, startsParagraph, scene } of changes) {
        if (!moved) continue
        const time = moved.start.editTime
        transcriptModel.addItem(moved)
        if (scene) sectionsModel.addSectionAtTime(time, scene)
        else if (startsParagraph && !sectionsModel.hasParagraphAtTime(time))
          sectionsModel.addParagraphAtTime(time)
      }
    })
  }

  private makePausesAround(items: Items, start: EditTime, end: EditTime): TranscriptItem[] {
    const toTime = (editTime: EditTime) => VerboloTime.fromEditTime(editTime, this.project.editRate)
    const first = new TranscriptItem({ start: toTime(start), end: items[0].start })
    const last = new TranscriptItem({ start: items[items.length - 1].end, end: toTime(end) })
    return [first, last].filter(pause => pause.start.editTime < pause.end.editTime)
  }

  // --- Cleaning

  processPausesWithSectionTracking(
    transcript: Transcript,
    start: Seconds,
    end: Seconds,
    shortPunctuationToGaps: boolean,
  ): void {
    this.processPauses(transcript, start, end, (processor, items, ...starts) =>
      processor.processPauses(items, start, end, shortPunctuationToGaps, ...starts),
    )
  }

  combinePausesWithSectionTracking(transcript: Transcript, start: Seconds, end: Seconds): void {
    this.processPauses(transcript, start, end, (processor, items, ...starts) =>
      processor.processOnlyConsecutivePauses(items, start, end, false, ...starts),
    )
  }

  /** Puts the marks that the cleaning of pauses has taken back before their pauses. */
  restoreSentenceMarks(marks: SentenceMarks, start: Seconds, end: Seconds): void {
    const { transcript, transcriptModel } = this.project
    const swallowed = findSwallowedMarks(transcript.findWords(start, end), marks)
    if (swallowed.length === 0) return
    this.project.update(() => {
      for (const { mark, pause } of swallowed) {
        transcriptModel.addItem(mark)
        transcriptModel.addItem(pause)
        // What starts with the pause doesn't start with the end of the sentence before.
        transcriptModel.sectionsModel.moveStarts(mark.start.editTime, pause.start.editTime)
      }
    }, false)
  }

  private processPauses(
    transcript: Transcript,
    start: Seconds,
    end: Seconds,
    process: (
      processor: PauseProcessor,
      items: Items,
      sectionTimes: EditTime[],
      paragraphTimes: EditTime[],
    ) => ProcessedPauses,
  ): void {
    const { sectionsModel } = this.project.transcriptModel
    const paragraphTimes = sectionsModel.getParagraphTimes()
    const [items, updatedSectionTimes, updatedParagraphTimes = []] = process(
      new PauseProcessor(this.project.editRate),
      transcript.findWords(start, end),
      sectionsModel.getSectionTimes(),
      paragraphTimes,
    )
    const newParagraphTimes = updatedParagraphTimes
      .map(({ newParagraphStartTime }) => newParagraphStartTime)
      .filter(time => time !== null)
    this.replaceTranscriptPartial(
      items,
      start,
      end,
      false,
      updatedSectionTimes,
      paragraphTimes,
      newParagraphTimes,
    )
  }

  /** Places the paragraph breaks of a range anew. */
  processSectionBreaks(transcript: Transcript, start: Seconds, end: Seconds): void {
    const items = transcript.findWords(start, end)
    if (items.length === 0) return
    const { sectionsModel } = this.project.transcriptModel
    const rangeStart = items[0].start.editTime
    const rangeEnd = items[items.length - 1].end.editTime
    const sectionTimes = sectionsModel.getSectionTimes().filter(time => rangeStart <= time && time < rangeEnd)
    this.project.update(() => {
      sectionsModel.removeParagraphsInRange(rangeStart, rangeEnd)
      // A scene has to start with a paragraph, or its first words count as the scene before.
      for (const time of new Set([...sectionTimes, ...TranscriptModel.processParagraphBreaks(items)])) {
        sectionsModel.addParagraphAtTime(time)
      }
    }, false)
  }

  /** Each item ends where the next one starts. */
  truncateAlignedTranscriptOverlaps(items: Items): TranscriptItem[] {
    return items.map((item, i) => item.modifiedCopy({ end: items[i + 1]?.start ?? item.end }))
  }
}
