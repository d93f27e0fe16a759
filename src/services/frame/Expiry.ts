const STEPS = 15

/**
 * Calls back when it wasn't renewed for so long. Time in which this process slept or stood still doesn't count: a usual
 * timer would be due by then, and fire before the requests that have waited meanwhile are read.
 */
export class Expiry {
  private readonly timer: NodeJS.Timeout
  private passed = 0

  constructor(milliseconds: number, onExpired: () => void) {
    // However long the process stands still, an interval fires once for it.
    const count = () => {
      if (++this.passed < STEPS) return
      this.cancel()
      onExpired()
    }
    this.timer = setInterval(count, milliseconds / STEPS).unref()
  }

  renew(): void {
    this.passed = 0
    this.timer.refresh()
  }

  cancel(): void {
    clearInterval(this.timer)
  }
}
