import type { CurrentProject } from '../../model/project/CurrentProject'
import type { VerboloProject } from '../../model/project/VerboloProject'
import type { ScriptPosition } from '../../model/transcript/selection/scriptCursor'
import type { SelectionCommandHandler } from '../selection/SelectionCommandHandler'

export interface ScriptCommandHost extends CurrentProject {
  readonly selectionCommandHandler: Pick<SelectionCommandHandler, 'getVerticallyAdjacentWordGivenLetterIndex'>
}

interface ScriptCommandArgs {
  editor: ScriptCommandHost
  project: VerboloProject
  /** A place that exists, or the start of an empty script. */
  cursor: ScriptPosition | null
  /** What was typed or pasted. */
  text: string
}

/** Returns where the cursor goes, or null when it stays. */
export type ScriptCommand = (args: ScriptCommandArgs) => ScriptPosition | null

/** What a key does at a cursor that stands in an item. */
export type KeyAction = (project: VerboloProject, cursor: ScriptPosition) => ScriptPosition
