import type { EditLength, EditTime } from '../../../../engine/times'
import type { ProjectEditor } from '../../../editor/ProjectEditor'
import { verbolo_analytics_default } from '../../../foundation/cloud/verboloAnalytics'
import { minimumTranscriptItemLengthInSamples } from '../../../foundation/constants'
import type { VerboloProject } from '../../../model/project/VerboloProject'
import { findFirstIndex } from '../../../model/transcript/findFirstIndex'
import { Transcript } from '../../../model/transcript/Transcript'
import type { TranscriptItem } from '../../../model/transcript/TranscriptItem'
import { VerboloTime } from '../../../model/transcript/VerboloTime'
import { DragBatch } from '../../controls/DragBatch'
import type { WaveformCalculator } from '../geometry/WaveformCalculator'

/** Only the few items that can change: going through hours of words takes longer than a frame. */
interface Adjustment {
  firstIndex: number
  before: readonly TranscriptItem[]
  after: readonly TranscriptItem[]
}

/** Moves the nearer boundary of a word with the pointer. The sound stays, and so does the project until the release. */
export class TranscriptEditor {
  /** None while the boundary is where it was. */
  private pending: Adjustment | undefined
  private readonly editor: ProjectEditor
  private readonly project: VerboloProject
  private readonly calculator: WaveformCalculator
  private readonly batch: DragBatch
  private readonly word: TranscriptItem
  private readonly side: 'start' | 'end'
  /** The boundary keeps this distance instead of jumping to the pointer. */
  private readonly distanceFromPointer: EditLength

  /** Null without a word under the pointer. */
  static transcriptItemAdjustmentStart(
    editor: ProjectEditor,
    calculator: WaveformCalculator,
    x: number,
  ): TranscriptEditor | null {
    const time = calculator.getBoundedTimeFromRelativeX(x)
    const word = editor.transcript.findWordAtEditTime(time)
    return word ? new TranscriptEditor(editor, calculator, word, time) : null
  }

  private constructor(
    editor: ProjectEditor,
    calculator: WaveformCalculator,
    word: TranscriptItem,
    pressTime: EditTime,
  ) {
    this.editor = editor
    this.project = editor.project
    this.calculator = calculator
    this.batch = new DragBatch(this.project)
    this.word = word
    const distanceTo = (side: 'start' | 'end') => word[side].editTime - pressTime
    const isStartNearer = Math.abs(distanceTo('start')) < Math.abs(distanceTo('end'))
    // On a narrow first or last word the only handle can lie nearer to the project's own end, which can't move.
    const isLast = word.end.editTime === this.project.durationEditTime
    this.side = word.start.editTime > 0 && (isStartNearer || isLast) ? 'start' : 'end'
    this.distanceFromPointer = distanceTo(this.side)
  }

  /** All items, with the boundary moved. */
  getPendingItems(): readonly TranscriptItem[] | undefined {
    if (!this.pending || this.batch.isOutdated) return undefined
    const { firstIndex, before, after } = this.pending
    return this.project.transcript.items.toSpliced(firstIndex, before.length, ...after)
  }

  transcriptItemAdjustmentUpdate(x: number): void {
    if (this.batch.isOutdated) return
    const { calculator, word, side } = this
    const pointerTime = calculator.getBoundedTimeFromRelativeX(x)
    const time = calculator.getBoundedTimeFromTime(pointerTime + this.distanceFromPointer)
    const [start, end] = side === 'start' ? [time, word.end.editTime] : [word.start.editTime, time]
    const samples = calculator.editTimeToSampleTime(end) - calculator.editTimeToSampleTime(start)
    if (samples <= minimumTranscriptItemLengthInSamples) return
    this.pending = time === word[side].editTime ? undefined : this.withBoundaryAt(time)
    this.select(start, end)
  }

  transcriptItemAdjustmentFinalize(): void {
    const { pending, project, word } = this
    if (!pending || this.batch.isOutdated) return
    // Undo selects what was selected when the step ended.
    this.select(word.start.editTime, word.end.editTime)
    project.transcriptEdits.moveWordStarts(pending.before, pending.after)
    const adjusted = project.transcript.findWordById(word.id)
    if (!adjusted) return
    const adjustmentLength = adjusted.lengthInSeconds - word.lengthInSeconds
    verbolo_analytics_default.editWordBoundary({
      type: 'manual',
      origin: 'waveform',
      adjustmentLength,
      action: 'adjust boundary',
    })
    this.select(adjusted.start.editTime, adjusted.end.editTime)
  }

  cancel(): void {
    this.batch.close()
  }

  private withBoundaryAt(editTime: EditTime): Adjustment {
    const { word } = this
    const { items } = this.project.transcript
    const from = findFirstIndex(items, ({ end }) => end.editTime >= Math.min(editTime, word.start.editTime))
    const to = findFirstIndex(items, ({ start }) => start.editTime > Math.max(editTime, word.end.editTime))
    const nearby = new Transcript(items.slice(from, to), false)
    const time = VerboloTime.fromEditTime(editTime, this.project.editRate)
    const adjusted =
      this.side === 'start'
        ? nearby.adjustWordBoundaryLeft(word, time)
        : nearby.adjustWordBoundaryRight(word, time)
    return { firstIndex: from, before: nearby.items, after: adjusted.items }
  }

  private select(start: EditTime, end: EditTime): void {
    this.editor.editing.selectRegion('none', [start, end], 'none', true, false)
  }
}
