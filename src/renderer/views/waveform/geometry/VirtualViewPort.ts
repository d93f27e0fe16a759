const defaultEdgeMargin = 50

/** A window on a row that is far wider than any element can be. All in pixels. */
export class VirtualViewPort {
  readonly totalWidth: number
  readonly visibleWidth: number
  /** Where the window begins in the row; always whole, so that segments fall on pixels. */
  offsetX = 0

  constructor(totalWidth: number, visibleWidth: number) {
    this.totalWidth = totalWidth
    this.visibleWidth = visibleWidth
  }

  /** Negative when the row is shorter than the window. */
  getMaxOffset(): number {
    return this.totalWidth - this.visibleWidth
  }

  getBoundedOffset(offset: number): number {
    return Math.max(0, Math.min(offset, this.getMaxOffset()))
  }

  getCenteringOffset(x: number): number {
    return x - this.visibleWidth / 2
  }

  setOffset(offset: number, bounded = true): void {
    this.offsetX = Math.round(bounded ? this.getBoundedOffset(offset) : offset)
  }

  centerAt(x: number, bounded = true): void {
    this.setOffset(this.getCenteringOffset(x), bounded)
  }

  /** Of a range that doesn't fit, the start. */
  moveIntoView(x0: number, x1: number): void {
    const start = Math.min(x0, x1)
    const end = Math.max(x0, x1)
    if (start >= this.offsetX && end <= this.offsetX + this.visibleWidth) return
    if (end - start > this.visibleWidth - 2 * defaultEdgeMargin) this.setOffset(start - defaultEdgeMargin)
    else this.centerAt((start + end) / 2)
  }
}
