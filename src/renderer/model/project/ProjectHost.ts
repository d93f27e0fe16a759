import type { SelectionHost } from '../transcript/selection/SelectionHost'
import type { ScriptPosition } from '../transcript/selection/scriptCursor'
import type { TranscriptItem } from '../transcript/TranscriptItem'

export interface MediaEdit {
  type: 'manual' | 'automatic'
  action: 'delete' | 'silence' | 'shorten' | 'insert silence' | 'restore'
  /** What an automatic edit was looking for. */
  autoEditType?: string
}

/**
 * All that a project tells and asks the page that shows it. Most projects are never shown: copies for an export or a
 * check, old ones being upgraded. Those have no host, and so can't disturb the one that the user works on.
 */
export interface ProjectHost extends SelectionHost {
  getScriptCursor(): ScriptPosition | null
  setScriptCursor(position: ScriptPosition | null): void
  getActiveWord(): TranscriptItem | null
  setActiveWord(word: TranscriptItem | null): void
  showPlayback(isPlaying: boolean): void
  showCanvasSize(width: number, height: number): void
  /** Also when nothing has changed. */
  showTitle(fileOnDisk: string, title: string, isDirty: boolean): void
  adoptLanguage(code: string): void
  /** For work that holds up the page. */
  runWithProgress(message: string, work: () => void): Promise<void>
  reportMediaEdit(edit: MediaEdit): void
}
