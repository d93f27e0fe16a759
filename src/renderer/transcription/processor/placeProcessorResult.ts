import type { VerboloProject } from '../../model/project/VerboloProject'
import { moveItems, timesIn } from '../itemTimes'
import type { BreakTimes } from '../TranscriptionResult'
import type { ProcessorResult } from './runTranscriptionProcessor'

/** Gives a range, in edit units, its words, scenes and paragraphs. Without words it keeps those that it has. */
export function placeProcessorResult(
  project: VerboloProject,
  result: ProcessorResult,
  start: number,
  end: number,
  addToUndoStack: boolean,
): void {
  const { transcriptEdits, transcriptModel, editRate } = project
  const { updatedSectionTimes, newParagraphTimes } = addTimeToUpdatedKeyframeTimes(start, result)
  project.update(() => {
    transcriptEdits.replaceTranscriptPartial(
      moveItems(transcriptEdits.truncateAlignedTranscriptOverlaps(result.transcriptItems), start),
      start / editRate,
      end / editRate,
      addToUndoStack,
      updatedSectionTimes,
      timesIn(transcriptModel.sectionsModel.getParagraphTimes(), start, end),
      newParagraphTimes,
    )
    transcriptModel.setSectionTranscriptionMetadataInRange(start, end, result.didTranscribe, result.didAlign)
  }, addToUndoStack)
}

const addTimeToUpdatedKeyframeTimes = (start: number, times: BreakTimes): BreakTimes => ({
  updatedSectionTimes: times.updatedSectionTimes.map(({ originalSectionStartTime, newSectionStartTime }) => ({
    originalSectionStartTime: originalSectionStartTime + start,
    newSectionStartTime: newSectionStartTime === null ? null : newSectionStartTime + start,
  })),
  newParagraphTimes: times.newParagraphTimes.map(time => time + start),
})
