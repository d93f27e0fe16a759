import type { EditLength } from '../../../engine/times'

/** What a thumbnail was drawn for. */
export interface ThumbnailDrawCall {
  readonly projectWidth: number
  readonly projectHeight: number
  readonly sectionDuration: EditLength
  readonly signature: string
}

interface Entry {
  readonly imageData: ImageData
  readonly bytes: number
  readonly drawCall: ThumbnailDrawCall
}

const BYTES_PER_KB = 1024
const BYTES_PER_PIXEL = 4
const MAX_IMAGE_DATA_BYTES = 10 * BYTES_PER_KB * BYTES_PER_KB
const PRUNE_TARGET_IMAGE_DATA_BYTES = Math.floor(0.75 * MAX_IMAGE_DATA_BYTES)
const MAX_IMAGE_DATA_ENTRIES = 100

const estimateImageDataBytes = ({ width, height }: ImageData) => width * height * BYTES_PER_PIXEL

/** The thumbnails that were used last, by their signatures. */
export class ThumbnailCache {
  /** The oldest comes first. */
  private readonly entries = new Map<string, Entry>()
  private bytes = 0

  /** Unlike reading it, this doesn't count as a use. */
  hasImageData(signature: string): boolean {
    return this.entries.has(signature)
  }

  getImageDataEntry(signature: string): Entry | undefined {
    const entry = this.entries.get(signature)
    this.entries.delete(signature)
    if (entry) this.entries.set(signature, entry)
    return entry
  }

  setImageData(signature: string, imageData: ImageData, drawCall: ThumbnailDrawCall): void {
    const bytes = estimateImageDataBytes(imageData)
    this.disposeImageData(signature)
    this.entries.set(signature, { imageData, bytes, drawCall })
    this.bytes += bytes
    this.pruneWhile(() => this.entries.size > MAX_IMAGE_DATA_ENTRIES)
    if (this.bytes > MAX_IMAGE_DATA_BYTES) this.pruneWhile(() => this.bytes > PRUNE_TARGET_IMAGE_DATA_BYTES)
  }

  disposeImageData(signature: string): void {
    this.bytes -= this.entries.get(signature)?.bytes ?? 0
    this.entries.delete(signature)
  }

  clear(): void {
    this.pruneWhile(() => true)
  }

  private pruneWhile(isTooMuch: () => boolean): void {
    for (const signature of this.entries.keys()) {
      if (!isTooMuch()) return
      this.disposeImageData(signature)
    }
  }
}
