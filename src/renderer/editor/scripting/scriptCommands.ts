import { deleteSelectedWords } from '../../model/project/edits/deleteSelectedWords'
import { areMultipleItemsSelected, hasSelection } from '../../model/transcript/selection/ScriptSelection'
import { copy, cut, paste, selectAll } from './clipboard'
import { selectMarks, startOfItem } from './cursor'
import { end, home, moveLine, movePage, moveSingle, moveVertically, moveWord } from './cursorMoves'
import { backspaceKeyAction } from './keys/backspace'
import { deleteKeyAction } from './keys/delete'
import { enterKeyAction } from './keys/enter'
import { replaceBySpace, spaceKeyAction } from './keys/space'
import type { KeyAction, ScriptCommand } from './ScriptCommand'
import { handleDiacritic, insertCharacter } from './typing'

export type ScriptCommandId = keyof typeof scriptCommands

const EXTEND = true

/** All that can be done to the script. Their keys stand in `keystrokes.ts`. */
export const scriptCommands = {
  insertCharacter,
  backspace: editKey(backspaceKeyAction),
  delete: editKey(deleteKeyAction),
  enter: editKey(enterKeyAction, enterKeyAction),
  space: editKey(spaceKeyAction, replaceBySpace),
  cut,
  copy,
  paste,
  selectAll,

  arrowMoveLeft: moveSingle(-1),
  arrowSelectLeft: moveSingle(-1, EXTEND),
  arrowMoveRight: moveSingle(1),
  arrowSelectRight: moveSingle(1, EXTEND),
  arrowMoveWordLeft: moveWord(-1),
  arrowSelectWordLeft: moveWord(-1, EXTEND),
  arrowMoveWordRight: moveWord(1),
  arrowSelectWordRight: moveWord(1, EXTEND),
  arrowMoveLineLeft: moveLine(-1),
  arrowSelectLineLeft: moveLine(-1, EXTEND),
  arrowMoveLineRight: moveLine(1),
  arrowSelectLineRight: moveLine(1, EXTEND),
  arrowMoveUp: moveVertically(-1),
  arrowSelectUp: moveVertically(-1, EXTEND),
  arrowMoveDown: moveVertically(1),
  arrowSelectDown: moveVertically(1, EXTEND),
  arrowMoveWordUp: moveVertically(-1),
  arrowSelectWordUp: moveVertically(-1, EXTEND),
  arrowMoveWordDown: moveVertically(1),
  arrowSelectWordDown: moveVertically(1, EXTEND),
  pageUp: movePage(-1),
  pageUpSelect: movePage(-1, EXTEND),
  pageDown: movePage(1),
  pageDownSelect: movePage(1, EXTEND),
  home,
  end,

  acuteAccent: handleDiacritic('\u00b4'),
  graveAccent: handleDiacritic('`'),
  circumflexAccent: handleDiacritic('\u02c6'),
  tilde: handleDiacritic('\u02dc'),
  umlaut: handleDiacritic('\u00a8'),
} satisfies Record<string, ScriptCommand>

/** Over a selection, a key deletes it; `replace` then puts something in its place. */
function editKey(action: KeyAction, replace?: KeyAction): ScriptCommand {
  return ({ project, cursor }) => {
    const { selectionManager } = project
    const selection = selectionManager.scriptingSelection
    if (!cursor) return startOfItem(0)
    if (!hasSelection(selection)) return atItem(action)(project, cursor)
    if (!replace) {
      selectMarks(project)
      return deleteSelectedWords(project, selectionManager, selectionManager.scriptingSelection)
    }
    // What remains of two words stays apart.
    const blank = areMultipleItemsSelected(selection) ? ' ' : ''
    return deleteSelectedWords(project, selectionManager, selection, atItem(replace), blank)
  }
}

/** Does nothing in an empty script. */
function atItem(action: KeyAction): KeyAction {
  return (project, cursor) => (project.transcript.items[cursor.wordIndex] ? action(project, cursor) : cursor)
}
