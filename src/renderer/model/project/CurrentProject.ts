import type { SelectionManager } from '../transcript/selection/SelectionManager'
import type { Transcript } from '../transcript/Transcript'
import type { VerboloProject } from './VerboloProject'

/** Whichever project is open at the moment: parts outlive it, and mustn't keep what they read here. */
export interface CurrentProject {
  readonly project: VerboloProject
  readonly transcript: Transcript
  readonly selectionManager: SelectionManager
}
