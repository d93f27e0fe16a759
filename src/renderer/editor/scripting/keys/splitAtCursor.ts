import { isSign } from '../../../model/project/edits/scriptPositions'
import type { VerboloProject } from '../../../model/project/VerboloProject'
import type { ScriptPosition } from '../../../model/transcript/selection/scriptCursor'
import { startOfItem } from '../cursor'

export function isInsideWord(
  { transcript }: VerboloProject,
  { wordIndex, letterIndex }: ScriptPosition,
): boolean {
  const item = transcript.items[wordIndex]
  return letterIndex > 0 && letterIndex < item.displayText.length && !isSign(item)
}

/** Cuts a word and its sound in two, and returns the start of the second half; null where that would have no time. */
export function splitAtCursor(project: VerboloProject, cursor: ScriptPosition): ScriptPosition | null {
  const item = project.transcript.items[cursor.wordIndex]
  const cut = project.update(() =>
    project.transcriptModel.splitItemAtLetter(item, cursor.letterIndex),
  ).editTime
  if (cut >= item.end.editTime) return null
  const { items } = project.transcript
  let index = cursor.wordIndex
  while (items[index].start.editTime < cut) index++
  return startOfItem(index)
}
