import type { EditTime } from '../../../../engine/times'
import type { SettingsValues } from '../../../foundation/settings/defaultSettings'
import type { SelectionRange } from '../../../model/transcript/selection/SelectionRange'
import type { TimeSpan, WaveformCalculator } from './WaveformCalculator'

export interface Followed {
  scrollingMode: SettingsValues['scrollingMode']
  /** The playhead. */
  time: EditTime
  selection: SelectionRange
  isPlaying: boolean
}

/** Scrolls the view after the playhead and the selection. Only what has changed since the last update moves it. */
export class PlayheadFollower {
  private viewIsLocked = false
  private readonly calculator: WaveformCalculator
  /** Where tracking holds the playhead while the sound scrolls under it. */
  private xLock: number | null = null
  private last?: { time: EditTime; range: TimeSpan | null; width: number; samplesPerSegment: number }

  constructor(calculator: WaveformCalculator) {
    this.calculator = calculator
  }

  /** Changes that come meanwhile are never followed, not later either. */
  lockView(): void {
    this.viewIsLocked = true
  }

  unlockView(): void {
    this.viewIsLocked = false
  }

  updateViewPort({ scrollingMode, time, selection, isPlaying }: Followed): void {
    const { calculator, last } = this
    const { width, samplesPerSegment } = calculator
    const range = selection.currentSelection
    const hasMoved = time !== last?.time
    const isNewRange = !!last && (range?.[0] !== last.range?.[0] || range?.[1] !== last.range?.[1])
    const isNewScale = width !== last?.width || samplesPerSegment !== last.samplesPerSegment
    this.last = { time, range, width, samplesPerSegment }
    if (isNewScale || (hasMoved && !isPlaying)) this.xLock = null
    if (this.viewIsLocked) return

    if (scrollingMode === 'centered') {
      this.updateViewPortCentered(time)
    } else if (scrollingMode === 'paging') {
      if (hasMoved) this.updateViewPortPaging(time)
    } else if (hasMoved) {
      this.updateViewPortTracking(time, isNewRange ? range : null)
    } else if (isNewRange && !selection.isIntermediateSelection) {
      this.xLock = null
      if (range) calculator.moveIntoView(...range)
    }
  }

  /** Also at the project's ends, where the view then shows empty room. */
  private updateViewPortCentered(time: EditTime): void {
    const { calculator } = this
    calculator.viewPort.centerAt(calculator.editTimeToSegmentTime(time), false)
  }

  /** A playhead that has left the view comes back at its left edge. */
  private updateViewPortPaging(time: EditTime): void {
    const { calculator } = this
    if (!calculator.isTimeVisible(time)) calculator.viewPort.setOffset(calculator.editTimeToSegmentTime(time))
  }

  private updateViewPortTracking(time: EditTime, newRange: TimeSpan | null): void {
    const { calculator } = this
    if (this.xLock === null) {
      const x = calculator.getRelativeXFromTime(time)
      if (!calculator.isTimeVisible(time)) calculator.moveIntoView(...(newRange ?? [time, time]))
      else if (x > calculator.width / 2) this.xLock = x
    }
    if (this.xLock !== null)
      calculator.viewPort.setOffset(calculator.editTimeToSegmentTime(time) - this.xLock)
  }
}
