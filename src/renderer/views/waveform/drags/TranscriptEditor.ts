import type { ProjectEditor } from '../../../editor/ProjectEditor'
import { sendEvent } from '../../../foundation/cloud/analytics'
import { minimumTranscriptItemLengthInSamples } from '../../../foundation/constants'
import type { VerboloProject } from '../../../model/project/VerboloProject'
import { findFirstIndex } from '../../../model/transcript/findFirstIndex'
import { Transcript } from '../../../model/transcript/Transcript'
import type { TranscriptItem } from '../../../model/transcript/TranscriptItem'
import { VerboloTime } from '../../../model/transcript/VerboloTime'
import { DragBatch } from '../../controls/DragBatch'
import type { WaveformCalculator } from '../geometry/WaveformCalculator'

/** Moves the nearer boundary of a word with the pointer. The sound stays, and so does the project until the release. */
export class TranscriptEditor {
  /** All items with the boundary moved; none while it is where it was. */
  pendingItems: readonly TranscriptItem[] | undefined
  private readonly editor: ProjectEditor
  private readonly project: VerboloProject
  private readonly calculator: WaveformCalculator
  private readonly batch: DragBatch
  private readonly word: TranscriptItem
  private readonly side: 'start' | 'end'
  /** The boundary keeps this distance instead of jumping to the pointer. */
  private readonly distanceFromPointer: number

  constructor(
    editor: ProjectEditor,
    calculator: WaveformCalculator,
    word: TranscriptItem,
    pressTime: number,
  ) {
    this.editor = editor
    this.project = editor.project
    this.calculator = calculator
    this.batch = new DragBatch(this.project)
    this.word = word
    const distanceTo = (side: 'start' | 'end') => word[side].editTime - pressTime
    this.side = Math.abs(distanceTo('start')) < Math.abs(distanceTo('end')) ? 'start' : 'end'
    this.distanceFromPointer = distanceTo(this.side)
  }

  moveTo(x: number): void {
    if (this.batch.isOutdated) return
    const { calculator, word, side } = this
    const pointerTime = calculator.getBoundedTimeFromRelativeX(x)
    const time = calculator.getBoundedTimeFromTime(pointerTime + this.distanceFromPointer)
    const [start, end] = side === 'start' ? [time, word.end.editTime] : [word.start.editTime, time]
    const samples = calculator.editTimeToSampleTime(end) - calculator.editTimeToSampleTime(start)
    if (samples <= minimumTranscriptItemLengthInSamples) return
    this.pendingItems = time === word[side].editTime ? undefined : this.withBoundaryAt(time)
    this.select(start, end)
  }

  finalize(): void {
    const { pendingItems, project, word } = this
    if (!pendingItems || this.batch.isOutdated) return
    project.transcriptEdits.replaceTranscript(new Transcript(pendingItems, false), true)
    const adjusted = project.transcript.findWordById(word.id)
    if (!adjusted) return
    const adjustmentLength = getSeconds(adjusted) - getSeconds(word)
    sendEvent({
      name: 'media edit applied',
      properties: { type: 'manual', origin: 'waveform', adjustmentLength, action: 'adjust boundary' },
    })
    this.select(adjusted.start.editTime, adjusted.end.editTime)
  }

  cancel(): void {
    this.batch.close()
  }

  /** Works on the few items that can change: copying hours of words takes longer than a frame. */
  private withBoundaryAt(editTime: number): TranscriptItem[] {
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
    return items.toSpliced(from, to - from, ...adjusted.items)
  }

  private select(start: number, end: number): void {
    this.editor.editing.selectRegion('none', [start, end], 'none', true, false)
  }
}

const getSeconds = ({ start, end }: TranscriptItem) => end.userTime - start.userTime
