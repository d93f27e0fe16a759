import type { EditUnits, Seconds } from '../../../../engine/times'
import type { Transcript } from '../../transcript/Transcript'
import type { TranscriptModel } from '../../transcript/TranscriptModel'
import type { KelvistaModel } from '../engine/KelvistaModel'

/** What every change of a project goes through. See `VerboloProject`. */
export interface UpdatableProject {
  readonly audioModel: KelvistaModel
  update<Value>(change: () => Value, addToUndoStack?: boolean, updateRenderingData?: boolean): Value
}

/** The words and the sound of a project, for edits of both. */
export interface EditedProject extends UpdatableProject {
  readonly transcriptModel: TranscriptModel
  readonly transcript: Transcript
  readonly editRate: number
  editIndex(seconds: Seconds): EditUnits
  refreshTranscript(): Transcript
}
