import type { Seconds } from '../../../engine/times'
import { sleep } from '../../foundation/tasks/scheduling'
import type { VerboloProject } from '../../model/project/VerboloProject'
import { findSentenceMarks } from '../../model/transcript/pauses/sentenceMarks'
import type { Transcript } from '../../model/transcript/Transcript'

/** The words of `transcript` that lie in the range are to take it. */
interface RecognizedRange {
  readonly transcript: Transcript
  readonly start: Seconds
  readonly end: Seconds
}

/**
 * Puts recognised words into the document, with clean pauses and paragraphs. Takes all ranges at once, which mustn't
 * overlap: a project can have hundreds between its generated scenes. `align` runs when the pauses are clean.
 */
export async function cleanUpWords(
  project: VerboloProject,
  ranges: readonly RecognizedRange[],
  align?: () => Promise<void>,
): Promise<void> {
  const { transcriptEdits } = project
  // With an hour of words each step holds the page up for a while. Without these waits they would freeze it together.
  const marks = ranges.map(({ transcript, start, end }) =>
    findSentenceMarks(transcript.findWords(start, end)),
  )
  await sleep(0)
  project.updateTogether(() => {
    for (const { transcript, start, end } of ranges)
      transcriptEdits.processPausesWithSectionTracking(transcript, start, end, false)
  }, false)
  await sleep(0)
  await align?.()
  await sleep(0)
  project.updateTogether(() => {
    for (const [i, { start, end }] of ranges.entries())
      transcriptEdits.restoreSentenceMarks(marks[i], start, end)
  }, false)
  // Apart from the step before: it reads the words as that has left them.
  project.updateTogether(() => {
    for (const { start, end } of ranges) transcriptEdits.processSectionBreaks(project.transcript, start, end)
  }, false)
}
