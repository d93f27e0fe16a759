import type { VerboloProject } from '../model/project/VerboloProject'
import type { SelectionManager } from '../model/transcript/selection/SelectionManager'
import type { Transcript } from '../model/transcript/Transcript'

/** Whichever project is open at the moment: parts outlive it, and mustn't keep what they read here. */
export interface CurrentProject {
  readonly project: VerboloProject
  readonly transcript: Transcript
  readonly selectionManager: SelectionManager
}
