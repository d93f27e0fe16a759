import type { EditLength, EditTime } from '../../../../engine/times'
import type { ProjectEditor } from '../../../editor/ProjectEditor'
import type { VerboloProject } from '../../../model/project/VerboloProject'
import type { SelectionDirection } from '../../../model/transcript/selection/SelectionRange'
import { TranscriptItem } from '../../../model/transcript/TranscriptItem'
import { VerboloTime } from '../../../model/transcript/VerboloTime'
import { DragBatch } from '../../controls/DragBatch'
import type { TimeSpan } from '../geometry/WaveformCalculator'

/** Pushes the selection to the right and fills the room with silence, as one undo step. */
export class SilenceResizer {
  private readonly editor: ProjectEditor
  private readonly project: VerboloProject
  private readonly batch: DragBatch
  private readonly startingDragTime: EditTime
  private readonly granularity: EditLength
  private readonly selection: TimeSpan
  private readonly direction: SelectionDirection
  // Made once, so that views see the same items in every step.
  private readonly silence: TranscriptItem
  /** Of an item inside which the selection starts. */
  private readonly secondHalf: TranscriptItem | undefined
  /** How long the silence is now; 0 while there is none. */
  private lastDt = 0

  /** Changes smaller than the granularity are passed over. */
  constructor(
    editor: ProjectEditor,
    startingDragTime: EditTime,
    granularity: EditLength,
    selection: TimeSpan,
  ) {
    this.editor = editor
    this.project = editor.project
    this.batch = new DragBatch(this.project)
    this.startingDragTime = startingDragTime
    this.granularity = granularity
    this.selection = selection
    this.direction = editor.selectionManager.selectionDirection

    const start = VerboloTime.fromEditTime(selection[0], this.project.editRate)
    const item = this.project.transcript.findWordAtEditTime(start.editTime)
    const isSplit = item?.containsEditTime(start.editTime) && item.start.editTime < start.editTime
    this.silence = new TranscriptItem({ start, end: start })
    this.secondHalf = isSplit ? item?.modifiedCopyWithNewId({ start }) : undefined
  }

  get silenceWordId(): string | undefined {
    return this.lastDt > 0 ? this.silence.id : undefined
  }

  resizeTo(dragTime: EditTime): void {
    const length = Math.max(dragTime - this.startingDragTime, 0)
    if (length === this.lastDt || (length > 0 && Math.abs(length - this.lastDt) < this.granularity)) return
    if (!this.batch.replace(() => this.insertSilence(length))) return
    this.lastDt = length
    this.select(this.selection[0] + length, this.selection[1] + length)
  }

  finalize(): void {
    if (this.lastDt === 0 || this.batch.isOutdated) {
      this.batch.close()
      return
    }
    const [start, end] = this.selection
    let selectionStart = start + this.lastDt
    try {
      this.batch.update(() => {
        if (this.mergeWithNeighbour() === 'into-selection') selectionStart = start
      })
      // Undo selects what was selected when the step ended, and takes the words back to here.
      this.select(start, end)
    } finally {
      this.batch.close()
    }
    this.select(selectionStart, end + this.lastDt)
  }

  /** Brings back the project and the selection of the press. */
  cancel(): void {
    this.resizeTo(this.startingDragTime)
    this.batch.close()
  }

  private insertSilence(length: EditLength): void {
    if (length === 0) return
    const { audioModel, transcriptModel } = this.project
    const [start] = this.selection
    // The silence belongs to the scene before it; at the project's start there is none.
    audioModel.insertSilence(start, length, start > 0)
    transcriptModel.addItem(this.silence)
    if (this.secondHalf) transcriptModel.rippleInsert(length, [this.secondHalf])
  }

  /** With one pause at most. */
  private mergeWithNeighbour(): 'into-previous' | 'into-selection' | 'none' {
    const { transcript, transcriptModel } = this.project
    const { sectionsModel } = transcriptModel
    const index = transcript.items.findIndex(({ id }) => id === this.silence.id)
    const [start] = this.selection
    if (transcript.items[index - 1]?.isGap) {
      transcriptModel.mergeWordIntoPreviousWord(start)
      return 'into-previous'
    }
    if (!transcript.items[index + 1]?.isGap) return 'none'
    // A scene or paragraph that starts with that pause would start in the middle of an item.
    if (sectionsModel.hasParagraphAtTime(start + this.lastDt)) return 'none'
    transcriptModel.mergeWordIntoPreviousWord(start + this.lastDt)
    return 'into-selection'
  }

  private select(start: EditTime, end: EditTime): void {
    if (!this.project.isDisposed) this.editor.editing.selectRegion(this.direction, [start, end], 'none', true)
  }
}
