import type { ScriptSelection } from '../../transcript/selection/ScriptSelection'
import type { ScriptPosition } from '../../transcript/selection/scriptCursor'
import type { VerboloProject } from '../VerboloProject'
import { collapseWords } from './collapseWords'
import { deleteSelectedWords } from './deleteSelectedWords'
import { capitalizeNextWordIfSentenceBreak, insertTextAtPosition } from './insertTextAtPosition'
import { getEditedRange } from './scriptPositions'

/** Types a mark over a selection. It gets no share in the sound of words, which would be lost with it. */
export function replaceByMark(
  project: VerboloProject,
  selection: ScriptSelection,
  mark: string,
): ScriptPosition {
  const { selectionManager, transcript } = project
  const [from, to] = getEditedRange(project, selection) ?? [selection.selectionStart, selection.selectionEnd]
  const before = transcript.items[from.wordIndex].displayText.slice(0, from.letterIndex)
  const after = transcript.items[to.wordIndex].displayText.slice(to.letterIndex)
  if (from.wordIndex === to.wordIndex || before === '' || after === '') {
    return deleteSelectedWords(project, selectionManager, selection, (_project, cursor) =>
      insertTextAtPosition(project, cursor, mark),
    )
  }
  // "3, 5" becomes "3.5", and so does "3 point 5".
  const isNumber = /\d$/.test(before) && /^\d/.test(after) && to.wordIndex - from.wordIndex <= 2
  if (isNumber) return collapseWords(project, selection, mark)
  // Between two words the mark brings a blank along, and both keep their sound.
  const capitalizeNext = (_project: VerboloProject, cursor: ScriptPosition) => {
    // Not the rest of a word of which the first letter is to be typed next.
    if (to.letterIndex === 0) capitalizeNextWordIfSentenceBreak(project, cursor.wordIndex, mark)
    return cursor
  }
  return deleteSelectedWords(project, selectionManager, selection, capitalizeNext, `${mark} `)
}
