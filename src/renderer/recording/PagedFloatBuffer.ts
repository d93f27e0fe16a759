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

  /** Zeros for what lies beyond the end. */
  getSamples(start: number, count: number): Float32Array {
    const samples = new Float32Array(count)
    let position = 0
    for (const page of this.getPages()) {
      const first = Math.max(0, start - position)
      const end = Math.min(page.length, start + count - position)
      if (first < end) samples.set(page.subarray(first, end), position + first - start)
      position += page.length
    }
    return samples
  }

  /** The filled pages, then what there is of the current one. */
  *getPages(): Generator<Float32Array> {
    yield* this.buffers
    if (this.currentBufferIndex > 0) yield this.currentBuffer.subarray(0, this.currentBufferIndex)
  }
}
