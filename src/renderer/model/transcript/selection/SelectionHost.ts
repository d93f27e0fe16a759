import type { EditTime } from '../../../../engine/times'
import type { SerializableTranscriptItem } from '../TranscriptItem'
import type { ScriptSelection } from './ScriptSelection'
import type { SelectionRange } from './SelectionRange'

/** What the menus need to know of the selected words. */
export interface FirstSelection {
  firstSelectedWord: SerializableTranscriptItem | null
  hasMoreThanOneSelectedWord: boolean
}

/** Who shows a project's selection. */
export interface SelectionHost {
  showSelectionRange(range: SelectionRange): void
  showScriptSelection(selection: ScriptSelection | null): void
  /** Also when nothing has changed. */
  showFirstSelection(selection: FirstSelection): void
  endWordBoundaryEditing(): void
  seek(time: EditTime): void
}
