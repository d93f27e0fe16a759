import type { EditTime } from '../../engine/times'
import type { VerboloProject } from '../model/project/VerboloProject'

/** Words that were transcribed inside a scene go on in its paragraph, and share a pause with it. */
export function joinWithSurroundings(
  project: VerboloProject,
  start: EditTime,
  end: EditTime,
  startsParagraph: boolean,
): void {
  const { transcriptEdits, transcriptModel } = project
  const { sectionsModel } = transcriptModel
  if (!startsParagraph && !sectionsModel.hasSectionAtTime(start)) sectionsModel.removeParagraphAtTime(start)
  for (const time of [start, end]) {
    const { items } = project.refreshTranscript()
    const index = items.findIndex(item => item.start.editTime === time)
    const [before, after] = [items[index - 1], items[index]]
    if (!before?.isGap || !after.isGap || sectionsModel.hasSectionAtTime(time)) continue
    transcriptEdits.combinePausesWithSectionTracking(
      project.transcript,
      before.start.userTime,
      after.end.userTime,
    )
  }
}
