import { forceSendLocalCommand } from '../../foundation/commands/commandBus'
import { sectionScrollingContainerId } from '../../foundation/screen/interfaceConstants'
import { beforeSeam } from '../../model/transcript/selection/ScriptSelection'
import { type ScriptPosition, stepCursor } from '../../model/transcript/selection/scriptCursor'
import { endOfItem, getFinalCursorPositionOfTranscript, startOfItem } from './cursor'
import type { ScriptCommand, ScriptCommandHost } from './ScriptCommand'

/** Towards the start of the script, or towards its end. */
type Direction = -1 | 1
type FindTarget = (editor: ScriptCommandHost, cursor: ScriptPosition, direction: Direction) => ScriptPosition

/** Makes commands that move to a target. */
const moverTo =
  (findTarget: FindTarget) =>
  (direction: Direction, extend = false): ScriptCommand =>
  ({ editor, cursor }) => {
    if (!cursor || editor.transcript.isEmpty) return startOfItem(0)
    return onCursorMoveKey(cursor, findTarget(editor, cursor, direction), editor, extend)
  }

/** Either takes the selection's end along or drops the selection. Returns where the cursor goes. */
function onCursorMoveKey(
  from: ScriptPosition,
  to: ScriptPosition,
  { selectionManager }: ScriptCommandHost,
  extend: boolean,
): ScriptPosition {
  if (extend) return selectionManager.updateScriptingSelection(to, from)
  selectionManager.clearSelection()
  return to
}

export const moveSingle = moverTo(({ transcript }, cursor, direction) =>
  stepCursor(transcript.items, cursor, direction),
)

export const moveWord = moverTo(({ transcript }, { wordIndex, letterIndex }, direction) => {
  if (direction < 0)
    return beforeSeam(startOfItem(letterIndex > 0 ? wordIndex : Math.max(0, wordIndex - 1)), transcript)
  const isAtEnd = letterIndex === transcript.items[wordIndex].displayText.length
  return endOfItem(transcript, Math.min(isAtEnd ? wordIndex + 1 : wordIndex, transcript.length - 1))
})

export const moveLine = moverTo(({ project, transcript }, cursor, direction) => {
  const line = project.transcriptModel.sectionsModel.getItemsInLineForWord(transcript.items[cursor.wordIndex])
  const index = transcript.items.findIndex(({ id }) => id === line?.at(direction < 0 ? 0 : -1)?.id)
  if (index < 0) return cursor
  return direction < 0 ? startOfItem(index) : endOfItem(transcript, index)
})

export const moveVertically = moverTo((editor, cursor, direction) =>
  findAboveOrBelow(editor, cursor, direction),
)

export const movePage = moverTo((editor, cursor, direction) => {
  const list = document.getElementById(sectionScrollingContainerId)
  return list ? findAboveOrBelow(editor, cursor, direction, list.clientHeight) : cursor
})

function findAboveOrBelow(
  editor: ScriptCommandHost,
  cursor: ScriptPosition,
  direction: Direction,
  distance?: number,
): ScriptPosition {
  const { selectionCommandHandler: lines, transcript } = editor
  const word = transcript.items[cursor.wordIndex]
  return (
    lines.getVerticallyAdjacentWordGivenLetterIndex(direction < 0, word, cursor.letterIndex, distance) ??
    cursor
  )
}

export const home: ScriptCommand = ({ project }) => {
  project.selectionManager.clearSelection()
  // Its key belongs to the script now, which is all that its being disabled means.
  forceSendLocalCommand('jumpToStart')
  return startOfItem(0)
}

export const end: ScriptCommand = ({ project }) => {
  project.selectionManager.clearSelection()
  return getFinalCursorPositionOfTranscript(project.transcript)
}
