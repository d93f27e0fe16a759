/*
 * Measures the frame rate over runs of ten animation frames, from `start` until `stop`.
 */
import { secondInMilliseconds } from '../../foundation/constants'

const ticksPerUpdate = 10

/** Counts the frames that the page draws. */
export class FrameRateTracker {
  private request = 0
  private framesPerSecond = Number.NaN

  start(): void {
    // The first callback only sets the starting time and brings this to 0, so ten frames mean ten
    // full intervals: 160 ms for them gives 62.5.
    let frames = -1
    let lastMeasurement: number | undefined
    const count = (now: number) => {
      lastMeasurement ??= now
      if (++frames === ticksPerUpdate) {
        this.framesPerSecond = (ticksPerUpdate * secondInMilliseconds) / (now - lastMeasurement)
        frames = 0
        lastMeasurement = now
      }
      this.request = requestAnimationFrame(count)
    }
    this.request = requestAnimationFrame(count)
  }

  stop(): void {
    // Each frame stores its new request, so this cancels the one still pending and the chain ends.
    cancelAnimationFrame(this.request)
  }

  /** Not a number before the first measurement. */
  getCurrentFps(): number {
    return this.framesPerSecond
  }
}
