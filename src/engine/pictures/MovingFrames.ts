import type { Seconds } from '../times'
import { bytesPerFrame, type FramePlan, type FrameReader, type OpenFrames } from './FramePlan'
import type { Frame } from './StillFrames'

/** Enough to go on while the decoder works through what was cut out. */
const SECONDS_AHEAD = 1
const MOST_BYTES_AHEAD = 128 * 2 ** 20
const MOST_FRAMES_PER_READ = 4

/** The frames of a plan that is being played, read a little ahead of the one that is seen. */
export class MovingFrames {
  private readonly plan: FramePlan
  private readonly reader: FrameReader
  private readonly frameCount: number
  private readonly framesAhead: number
  private readonly ready: { index: number; pixels: Uint8Array }[] = []
  private wanted = 0
  private next = 0
  private firstLag: number | null = null
  private isReading = false
  private isClosed = false

  constructor(plan: FramePlan, openFrames: OpenFrames) {
    this.plan = plan
    this.reader = openFrames(plan)
    this.frameCount = plan.shots.reduce((sum, shot) => sum + shot.frameCount, 0)
    const affordable = Math.floor(MOST_BYTES_AHEAD / bytesPerFrame(plan))
    this.framesAhead = Math.max(2, Math.min(Math.ceil(SECONDS_AHEAD * plan.frameRate), affordable))
  }

  /** The latest frame that is due, so many seconds into the plan. */
  frameAt(seconds: Seconds): Frame | null {
    const { ready, plan } = this
    this.wanted = Math.floor(seconds * plan.frameRate)
    while (ready.length > 1 && ready[1].index <= this.wanted) ready.shift()
    this.readOn()
    if (ready.length === 0 || ready[0].index > this.wanted) return null
    return { width: plan.width, height: plan.height, pixels: ready[0].pixels }
  }

  /** By how many seconds the frames have fallen behind since the first one came, however late that was. */
  get lag(): number {
    return this.firstLag === null ? 0 : (this.wanted - this.next - this.firstLag) / this.plan.frameRate
  }

  close(): void {
    this.isClosed = true
    this.reader.close()
  }

  private readOn(): void {
    // What is late already isn't handed over.
    const first = Math.max(this.next, this.wanted)
    const lead = first - this.wanted
    // Several at once cost less, but the first of them comes later.
    const count = Math.min(1 + lead, MOST_FRAMES_PER_READ, this.frameCount - first)
    if (this.isReading || this.isClosed || count <= 0 || lead >= this.framesAhead) return
    this.isReading = true
    void this.reader.read(first, count).then(pixels => {
      const size = bytesPerFrame(this.plan)
      for (let at = 0; at < count; at++) {
        this.ready.push({ index: first + at, pixels: pixels.subarray(at * size, (at + 1) * size) })
      }
      this.next = first + count
      this.firstLag ??= Math.max(0, this.wanted - this.next)
      this.isReading = false
      this.readOn()
    })
  }
}
