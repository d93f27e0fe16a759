/** Scrolls on, frame by frame, while the pointer of a drag rests near an edge. */
export class SteadyScroller {
  private readonly scrollBy: (pixels: number) => void
  private speed = 0
  private lastScrollTime = 0
  private frame: number | null = null

  constructor(scrollBy: (pixels: number) => void) {
    this.scrollBy = scrollBy
  }

  /** Pixels a second; none ends the scrolling. */
  setSpeed(speed: number): void {
    this.speed = speed
    if (speed === 0) this.stop()
    else if (this.frame === null) {
      this.lastScrollTime = performance.now()
      this.frame = requestAnimationFrame(this.scroll)
    }
  }

  stop(): void {
    if (this.frame !== null) cancelAnimationFrame(this.frame)
    this.frame = null
  }

  private readonly scroll = (): void => {
    this.frame = requestAnimationFrame(this.scroll)
    const now = performance.now()
    const step = Math.trunc(((now - this.lastScrollTime) / 1000) * this.speed)
    if (step === 0) return
    this.lastScrollTime = now
    this.scrollBy(step)
  }
}
