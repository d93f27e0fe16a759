import type { FromRecorder, ToRecorder } from './recorderProtocol'
import { createSharedSamples, WorkletLevelMeter } from './WorkletLevelMeter'

/** A hundred blocks: about four messages a second. */
const BUFFER_SIZE = 12_800
const BUFFER_COUNT = 10

/**
 * The audio thread's side of one capture: gathers blocks into buffers of shared memory, which it lends to the page. As
 * long as they come back it allocates nothing; when they don't, it makes more, so a busy page loses no sample.
 */
export class SampleAggregator {
  private readonly post: (message: FromRecorder) => void
  private readonly levels = new WorkletLevelMeter()
  private readonly sampleCountBox = new Uint32Array(new SharedArrayBuffer(Uint32Array.BYTES_PER_ELEMENT))
  private readonly pool = Array.from({ length: BUFFER_COUNT - 1 }, () => createSharedSamples(BUFFER_SIZE))
  private samples = createSharedSamples(BUFFER_SIZE)
  private filled = 0
  private settings: { sampleRate?: number; sampleLimit?: number } = {}
  private isDone = false

  constructor(post: (message: FromRecorder) => void) {
    this.post = post
    const { peaks, meanSquares } = this.levels
    post({ message: 'volumeBuffer', peaks, meanSquares, sampleCountBox: this.sampleCountBox })
  }

  receive(data: ToRecorder): void {
    if (data.message === 'init')
      this.settings = { sampleRate: data.sampleRate, sampleLimit: data.sampleLimit }
    if (data.message === 'buffer' && data.buffer.length === BUFFER_SIZE) this.pool.push(data.buffer)
    // At once: after an error, or while the device hangs, no further block comes.
    if (data.message === 'stop') this.finish()
  }

  /** Whether it wants more. */
  process(block: Float32Array | undefined): boolean {
    if (this.isDone || !block) return !this.isDone
    if (this.filled + block.length > BUFFER_SIZE) this.sendSamples()
    this.samples.set(block, this.filled)
    this.filled += block.length
    this.levels.processSamples(block)
    this.sampleCountBox[0] += block.length
    const { sampleLimit } = this.settings
    if (sampleLimit && this.sampleCountBox[0] >= sampleLimit) this.finish()
    return !this.isDone
  }

  private sendSamples(): void {
    const { samples, filled } = this
    if (filled === 0) return
    this.filled = 0
    if (filled === BUFFER_SIZE) this.samples = this.pool.shift() ?? createSharedSamples(BUFFER_SIZE)
    this.post({ message: 'buffer', buffer: filled === BUFFER_SIZE ? samples : samples.slice(0, filled) })
  }

  private finish(): void {
    if (this.isDone) return
    this.isDone = true
    this.sendSamples()
    this.post({ message: 'done', sampleCount: this.sampleCountBox[0], ...this.settings })
  }
}
