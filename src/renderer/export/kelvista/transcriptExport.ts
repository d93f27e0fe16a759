// A project's words as other programs get them.
import type { VerboloProject } from '../../model/project/VerboloProject'
import { TranscriptNaturalLanguageProcessor } from '../../model/transcript/text/TranscriptNaturalLanguageProcessor'

export const roundSeconds = (seconds: number) => Math.round(seconds * 1000) / 1000

/** Times are seconds. Only what was spoken is among the words. */
export function toTranscriptExport({
  duration,
  durationEditTime,
  transcript,
  transcriptModel,
}: VerboloProject) {
  const { sections } = transcriptModel.sectionsModel
  return {
    duration: roundSeconds(duration),
    text: transcriptModel.getFormattedStringFromSections(sections, 0, durationEditTime),
    words: transcript.items
      .filter(item => item.isValid && !item.scriptOnly && item.displayText !== '')
      .map(({ displayText, start, end }) => ({
        word: displayText,
        start: roundSeconds(start.userTime),
        end: roundSeconds(end.userTime),
      })),
  }
}

/** Times are edit units. */
export const toCaptionPhrases = ({ transcript, transcriptModel, editRate }: VerboloProject) =>
  new TranscriptNaturalLanguageProcessor(transcript.items, transcriptModel).toCaptionData(editRate)
