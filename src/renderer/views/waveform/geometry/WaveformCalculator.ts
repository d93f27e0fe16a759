import type { EditTime, EditUnits } from '../../../../engine/times'
import { clamp } from '../../../foundation/values/numeric'
import { VirtualViewPort } from './VirtualViewPort'

export type TimeSpan = readonly [start: EditTime, end: EditTime]

/**
 * Converts between time and place in the waveform, where one pixel is one segment of samples. An absolute x counts
 * from the project's start, a relative one from the panel's left edge.
 */
export class WaveformCalculator {
  readonly editRate: number
  readonly sampleRate: number
  samplesPerSegment = 0
  viewPort = new VirtualViewPort(0, 0)
  /** The project's, up to one segment behind the last whole one. */
  private endTime = 0

  constructor(editRate: number, sampleRate: number) {
    this.editRate = editRate
    this.sampleRate = sampleRate
  }

  get width(): number {
    return this.viewPort.visibleWidth
  }

  getOffsetX(): number {
    return this.viewPort.offsetX
  }

  /** Of the whole segments. */
  get projectDuration(): EditUnits {
    return this.segmentTimeToEditTime(this.viewPort.totalWidth)
  }

  /** How many decimals of a second one pixel resolves. */
  get dragTimeDecimalPrecision(): number {
    return Math.ceil(-Math.log10(this.samplesPerSegment / this.sampleRate))
  }

  /** A zoom keeps the playhead in its place, or the centre while the playhead is out of sight. */
  updateDimensions(
    width: number,
    samplesPerSegment: number,
    segmentCount: number,
    endTime: EditTime,
    playheadTime = 0,
  ): void {
    const isZoom = this.samplesPerSegment !== 0 && this.samplesPerSegment !== samplesPerSegment
    const { offsetX, totalWidth } = this.viewPort
    const isResized = width !== this.width || segmentCount !== totalWidth
    const pivot = this.getRelativeXFromTime(playheadTime)
    const isPivotVisible = pivot >= 0 && pivot <= this.width
    const centerTime = this.getTimeFromRelativeX(this.width / 2)
    this.samplesPerSegment = samplesPerSegment
    this.endTime = endTime
    if (!isZoom && !isResized) return

    this.viewPort = new VirtualViewPort(segmentCount, width)
    if (!isZoom) this.viewPort.setOffset(offsetX)
    else if (isPivotVisible) this.viewPort.setOffset(this.editTimeToSegmentTime(playheadTime) - pivot)
    else this.viewPort.centerAt(this.editTimeToSegmentTime(centerTime))
  }

  // --- Conversions. They divide first: hours of edit units times a sample rate is more than a number holds exactly.

  sampleTimeToEditTime(samples: number): EditTime {
    return Math.trunc((samples / this.sampleRate) * this.editRate)
  }

  editTimeToSampleTime(time: EditTime): number {
    return Math.trunc((time / this.editRate) * this.sampleRate)
  }

  segmentTimeToEditTime(absoluteX: number): EditTime {
    return this.sampleTimeToEditTime(absoluteX * this.samplesPerSegment)
  }

  /** The absolute x, with its fraction. */
  editTimeToSegmentTime(time: EditTime): number {
    return this.editTimeToSampleTime(time) / this.samplesPerSegment
  }

  getRelativeXFromTime(time: EditTime): number {
    return this.editTimeToSegmentTime(time) - this.getOffsetX()
  }

  /** May lie before the project's start or behind its end. */
  getTimeFromRelativeX(x: number): EditTime {
    return this.segmentTimeToEditTime(this.getOffsetX() + x)
  }

  /** Behind the last whole segment lies the end: a few samples more of the last word would stay as a word. */
  getBoundedTimeFromTime(time: EditTime): EditTime {
    return time < this.projectDuration ? Math.max(0, time) : this.endTime
  }

  getBoundedTimeFromAbsoluteX(x: number): EditTime {
    return this.getBoundedTimeFromTime(this.segmentTimeToEditTime(x))
  }

  getBoundedTimeFromRelativeX(x: number): EditTime {
    return this.getBoundedTimeFromAbsoluteX(this.getOffsetX() + x)
  }

  /** A pixel inside each edge that can still scroll: a playhead on the edge itself would turn the page. */
  getLocallyBoundedTimeFromTime(time: EditTime): EditTime {
    const first = this.getTimeFromRelativeX(this.isBeginningVisible() ? 0 : 1)
    const last = this.isEndVisible() ? this.endTime : this.getTimeFromRelativeX(this.width - 1)
    return clamp(time, first, last)
  }

  /** The time nearest to the pointer that the project has and the panel shows. */
  getDragTime(x: number): EditTime {
    return this.getLocallyBoundedTimeFromTime(this.getBoundedTimeFromRelativeX(x))
  }

  // --- What is shown

  getVisibleRegion(): TimeSpan {
    return [this.getTimeFromRelativeX(0), this.getTimeFromRelativeX(this.width)]
  }

  isTimeVisible(time: EditTime): boolean {
    const x = this.getRelativeXFromTime(time)
    return x >= 0 && x < this.width
  }

  isBeginningVisible(): boolean {
    return this.getOffsetX() <= 0
  }

  isEndVisible(): boolean {
    return this.getTimeFromRelativeX(this.width) >= this.projectDuration
  }

  /** The part of a span that an element has to cover, in relative x. Cut edges lie out of sight. */
  getShownPlace([start, end]: TimeSpan): { left: number; width: number } {
    const [left, right] = [start, end].map(time =>
      clamp(this.getRelativeXFromTime(time), -overhang, this.width + overhang),
    )
    return { left, width: right - left }
  }

  moveIntoView(startTime: EditTime, endTime: EditTime): void {
    this.viewPort.moveIntoView(this.editTimeToSegmentTime(startTime), this.editTimeToSegmentTime(endTime))
  }

  scrollViewPort(distance: number): void {
    this.viewPort.setOffset(this.getOffsetX() + distance)
  }
}

/** How far elements reach beyond the panel: at the closest zoom, minutes are wider than the browser can lay out. */
export const overhang = 200
