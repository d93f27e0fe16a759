import type { FenraNodePreview } from '../../../model/project/engine/FenraNodePreview'

/** Above and below the picture. */
const previewMargin = 5

interface PreviewSize {
  /** As it is shown */
  width: number
  height: number
  /** In the display's own pixels, so that the picture is never stretched */
  pixelWidth: number
  pixelHeight: number
  /** Of those pixels to the project's; 0 when there is nothing to draw */
  scale: number
}

export function getPreviewSize(
  canvasWidth: number,
  canvasHeight: number,
  panelHeight: number,
  pixelRatio: number,
): PreviewSize {
  const height = Math.max(0, panelHeight - 2 * previewMargin)
  const hasCanvas = canvasWidth > 0 && canvasHeight > 0
  const width = hasCanvas ? (height * canvasWidth) / canvasHeight : height
  return {
    width,
    height,
    pixelWidth: Math.floor(width * pixelRatio),
    pixelHeight: Math.floor(height * pixelRatio),
    scale: hasCanvas ? (height * pixelRatio) / canvasHeight : 0,
  }
}

/** A frame that can't be drawn is left out. */
export function drawPreview(
  canvas: HTMLCanvasElement | null,
  player: FenraNodePreview,
  size: PreviewSize,
): void {
  if (!canvas || size.scale === 0) return
  const { pixelWidth: width, pixelHeight: height } = size
  // Only now: a new size wipes the canvas, which would flicker while the panel is dragged.
  if (canvas.width !== width || canvas.height !== height) Object.assign(canvas, { width, height })
  try {
    const { buffer, byteOffset, length } = player.getCurrentVideoFrame()
    const pixels = new Uint8ClampedArray(buffer as ArrayBuffer, byteOffset, length)
    canvas.getContext('2d')!.putImageData(new ImageData(pixels, width, height), 0, 0)
  } catch (error) {
    console.error('Error rendering video frame:', error)
  }
}
