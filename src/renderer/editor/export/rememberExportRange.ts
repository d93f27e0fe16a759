import type { ExportRangeType } from '../../export/file/getExportExtent'
import type { VerboloProject } from '../../model/project/VerboloProject'

/** New speech moves all that follows it and clears the selection. Scenes and letters keep their order. */
export function rememberExportRange(project: VerboloProject, range: ExportRangeType): () => ExportRangeType {
  const { selectionManager, transcriptModel } = project
  const getSections = () => transcriptModel.sectionsModel.sections
  if (typeof range === 'number') {
    const index = getSections().findIndex(({ startTime }) => startTime === range)
    return () => getSections()[index]?.startTime ?? range
  }
  const selection = selectionManager.currentSelection
  const words = listWords(project)
  if (range === 'all' || !selection || words.length === 0) return () => range

  const [start, end] = selection
  const first = words.find(word => word.end > start) ?? words[words.length - 1]
  const last = words.findLast(word => word.start < end) ?? words[0]
  return () => {
    const spoken = listWords(project)
    const newFirst = spoken.findLast(word => word.firstLetter <= first.firstLetter) ?? first
    const newLast = spoken.find(word => word.lastLetter >= last.lastLetter) ?? last
    selectionManager.setSelection(newFirst.start + start - first.start, newLast.end + end - last.end)
    return range
  }
}

/** By their letters, because a voice gives "world." as one item that was typed as two. */
function listWords({ transcript }: VerboloProject) {
  let letters = 0
  return transcript.items
    .filter(({ isGap, displayText }) => !isGap && displayText !== '')
    .map(({ start, end, displayText }) => {
      const firstLetter = letters
      letters += displayText.length
      return { start: start.editTime, end: end.editTime, firstLetter, lastLetter: letters }
    })
}
