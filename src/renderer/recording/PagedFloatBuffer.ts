/** Keeps samples as they come, page by page: what is stored already never moves. */
export class PagedFloatBuffer {
  readonly pageSize: number
  private readonly buffers: Float32Array[] = []
  private currentBuffer: Float32Array
  private currentBufferIndex = 0

  constructor(pageSize: number) {
    this.pageSize = pageSize
    this.currentBuffer = new Float32Array(pageSize)
  }

  get sampleCount(): number {
    return this.buffers.length * this.pageSize + this.currentBufferIndex
  }

  /** Copies them: a recorder uses its buffers again. */
  addSamples(samples: Float32Array): void {
    for (let offset = 0; offset < samples.length; ) {
      const part = samples.subarray(offset, offset + this.pageSize - this.currentBufferIndex)
      this.currentBuffer.set(part, this.currentBufferIndex)
      this.currentBufferIndex += part.length
      offset += part.length
      if (this.currentBufferIndex === this.pageSize) this.startPage()
    }
  }

  private startPage(): void {
    this.buffers.push(this.currentBuffer)
    this.currentBuffer = new Float32Array(this.pageSize)
    this.currentBufferIndex = 0
  }

  getBufferIndex(sampleIndex: number): number {
    return Math.floor(sampleIndex / this.pageSize)
  }

  getBufferOffset(sampleIndex: number): number {
    return sampleIndex % this.pageSize
  }

  /** Zeros for what lies beyond the end. */
  *generateSamples(start: number, count: number): Generator<number> {
    for (let index = start; index < start + count; index++) {
      const page = this.buffers[this.getBufferIndex(index)] ?? this.currentBuffer
      yield 0 <= index && index < this.sampleCount ? page[this.getBufferOffset(index)] : 0
    }
  }

  getSamples(start: number, count: number): Float32Array {
    return Float32Array.from(this.generateSamples(start, count))
  }

  /** What there is of the current page. It needn't be copied: further samples go behind it. */
  getCurrentSlice(): Float32Array | null {
    return this.currentBufferIndex > 0 ? this.currentBuffer.subarray(0, this.currentBufferIndex) : null
  }

  *getPageGenerator(): Generator<Float32Array> {
    yield* this.buffers
    const slice = this.getCurrentSlice()
    if (slice) yield slice
  }
}
