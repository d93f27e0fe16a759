import type { EditTime } from '../../../../engine/times'
import { calculateProjection } from '../../../foundation/values/numeric'
import { SteadyScroller } from '../../controls/SteadyScroller'
import type { WaveformCalculator } from '../geometry/WaveformCalculator'
import type { WaveformView } from '../WaveformView'

const scrollMargin = 80
const maxScrollSpeedSegmentsPerSecond = 2000

/** Pixels a second; the nearer to an edge that can still scroll, the faster. */
function getEdgeScrollSpeed(calculator: WaveformCalculator, x: number): number {
  const { width } = calculator
  if (x > width - scrollMargin && !calculator.isEndVisible()) {
    return Math.floor(
      calculateProjection(x, width - scrollMargin, width, 0, 1) * maxScrollSpeedSegmentsPerSecond,
    )
  }
  if (x < scrollMargin && !calculator.isBeginningVisible()) {
    return Math.floor(calculateProjection(x, scrollMargin, 0, 0, -1) * maxScrollSpeedSegmentsPerSecond)
  }
  return 0
}

/** Tells a drag the time under its pointer, and scrolls on while that rests near an edge of the panel. */
export class EdgeScroller {
  private readonly view: WaveformView
  private readonly dragTo: (time: EditTime, x: number) => void
  private readonly scroller = new SteadyScroller(pixels => this.scrollBy(pixels))
  private x = 0
  private time = 0

  constructor(view: WaveformView, dragTo: (time: EditTime, x: number) => void) {
    this.view = view
    this.dragTo = dragTo
  }

  moveTo(x: number): void {
    const { calculator, project } = this.view
    // The last move can come when another project is already open.
    if (project.isDisposed) return
    this.x = x
    this.time = calculator.getDragTime(x)
    this.scroller.setSpeed(getEdgeScrollSpeed(calculator, x))
    this.dragTo(this.time, x)
  }

  stop(): void {
    this.scroller.stop()
  }

  private scrollBy(pixels: number): void {
    const { calculator } = this.view
    this.view.scrollBy(pixels)
    const scrolled = calculator.getBoundedTimeFromTime(this.time + calculator.segmentTimeToEditTime(pixels))
    this.time = calculator.getLocallyBoundedTimeFromTime(scrolled)
    this.dragTo(this.time, this.x)
  }
}
