import type { ProjectEditor } from '../../../editor/ProjectEditor'
import type { TranscriptItem } from '../../../model/transcript/TranscriptItem'

/** What presses on words and drags across them select in the edit mode. */
export class WordSelector {
  private readonly editor: ProjectEditor
  /** Of the last plain press. It outlives the release: a drag that begins beside the words goes on from it. */
  private anchor: TranscriptItem | null = null

  constructor(editor: ProjectEditor) {
    this.editor = editor
  }

  press(word: TranscriptItem, { button, shiftKey }: Pick<MouseEvent, 'button' | 'shiftKey'>): void {
    const { editing, playback, selectionManager } = this.editor
    const range = [word.start.editTime, word.end.editTime]
    if (button === 2) {
      if (!selectionManager.getSelectedWords().includes(word)) selectionManager.clearSelection()
    } else if (shiftKey) {
      const playhead = playback.getPlaybackEditTime()
      const base = selectionManager.currentSelection ?? [playhead, playhead]
      const direction = range[0] > (base[0] + base[1]) / 2 ? 'ascending' : 'descending'
      editing.selectRegion(direction, [...base, ...range], 'seekIfNotWithinRegion')
    } else {
      this.anchor = word
      editing.selectRegion('none', range, 'seekIfNotWithinRegion')
    }
  }

  /** `before` is what lies a little left of the pointer: who drags into the blank behind a mark means the mark's end. */
  dragTo(pointed: TranscriptItem, before: TranscriptItem | null = null): void {
    const { selectionManager, transcript } = this.editor
    const anchor = this.anchor && transcript.findWordById(this.anchor.id)
    if (!anchor) return
    const direction = pointed.start.editTime > anchor.start.editTime ? 'ascending' : 'descending'
    const word = direction === 'ascending' && before?.isPunctuation ? before : pointed
    selectionManager.selectTranscriptItemRange([anchor, word], direction)
  }
}
