import type { FrameChange } from '../../../engine/Fenra'
import type { EditTime } from '../../../engine/times'
import type { FenraNodePreview } from '../../model/project/engine/FenraNodePreview'
import { ThumbnailCache, type ThumbnailDrawCall } from './ThumbnailCache'

export type ThumbnailStatus = 'loading' | 'loaded' | 'failed'

/** Draws frames of the open project as the thumbnails of its scenes. */
export class SectionThumbnailGenerator {
  readonly cache = new ThumbnailCache()
  private readonly listeners = new Set<(change: FrameChange) => void>()
  private preview: FenraNodePreview | null = null
  private stopListening = () => {}

  initialize(preview: FenraNodePreview): void {
    this.uninitialize()
    this.preview = preview
    this.stopListening = preview.onFrameChange(change => this.tell(change))
    this.tell('edited')
  }

  uninitialize(): void {
    this.stopListening()
    this.preview = null
  }

  /** As the player's, but across projects. */
  onFrameChange(listener: (change: FrameChange) => void): () => void {
    this.listeners.add(listener)
    return () => this.listeners.delete(listener)
  }

  /** While the frame is being decoded the canvas keeps what it shows: draw again when one is ready. */
  drawThumbnail(canvas: HTMLCanvasElement, drawCall: ThumbnailDrawCall, time: EditTime): ThumbnailStatus {
    const { preview, cache } = this
    const context = canvas.getContext('2d')
    if (!preview || !context || drawCall.projectWidth <= 0 || drawCall.projectHeight <= 0) return 'failed'
    const width = Math.round(canvas.clientWidth * devicePixelRatio)
    const height = Math.round(canvas.clientHeight * devicePixelRatio)
    try {
      const entry = cache.getImageDataEntry(drawCall.signature)
      let image = entry?.drawCall === drawCall ? entry.imageData : undefined
      if (image?.width !== width || image.height !== height) {
        const { pixels, isReady } = preview.getFrameAtTime(time, width, height)
        if (!isReady) return 'loading'
        image = new ImageData(new Uint8ClampedArray(pixels.buffer), width, height)
        cache.setImageData(drawCall.signature, image, drawCall)
      }
      Object.assign(canvas, { width, height })
      context.putImageData(image, 0, 0)
      return 'loaded'
    } catch (error) {
      console.error('Error drawing thumbnail:', error)
      context.clearRect(0, 0, canvas.width, canvas.height)
      return 'failed'
    }
  }

  private tell(change: FrameChange): void {
    // A scene can get other pictures and keep its words and its length, as with another avatar.
    if (change === 'edited') this.cache.clear()
    for (const listener of this.listeners) listener(change)
  }
}
