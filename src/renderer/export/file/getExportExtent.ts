import type { EditTime } from '../../../engine/times'
import type { VerboloProject } from '../../model/project/VerboloProject'

/** A number is the start of a scene. */
export type ExportRangeType = 'all' | 'selection' | EditTime

/** Without a selection, "selection" is the whole project. */
export function getExportExtent(
  project: VerboloProject,
  range: ExportRangeType,
): [start: EditTime, end: EditTime] {
  const { durationEditTime, selectionManager, transcriptModel } = project
  if (typeof range === 'number') return [range, transcriptModel.sectionsModel.getSectionEndTime(range)]
  return (range === 'selection' && selectionManager.currentSelection) || [0, durationEditTime]
}
