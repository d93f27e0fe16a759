import { calculateProjection } from '../../../foundation/values/numeric'
import type { SegmentCache } from '../../../model/project/waveform/segmentCache'

/** Pixels kept free above and below the sound. */
const segmentAreaPadding = 5

/** One column for each segment, on whole pixels of the screen: sharper than a filled outline, and far quicker. */
export function drawSegments(
  context: Pick<CanvasRenderingContext2D, 'fillStyle' | 'fillRect'>,
  ratio: number,
  cache: SegmentCache,
  offsetX: number,
  width: number,
  height: number,
): void {
  // The one before the edge too, so that the first column looks as it did before it scrolled there.
  const first = Math.max(0, offsetX - 1)
  const end = Math.min(cache.segmentCount, offsetX + width)
  if (!cache.isValid || first >= end) return
  cache.cacheSegmentsHint(first, end - first)
  const toY = (sample: number) =>
    Math.round(calculateProjection(sample, -1, 1, height - segmentAreaPadding, segmentAreaPadding) * ratio)

  context.fillStyle = '#FFFFFF'
  let min = -1
  let max = 1
  for (let segment = first; segment < end; segment++) {
    // Each column reaches the one before it, or single samples would be loose dots.
    const lowest = Math.min(max, cache.getSegmentMin(segment))
    max = Math.max(min, cache.getSegmentMax(segment))
    min = lowest
    const left = Math.round((segment - offsetX) * ratio)
    const right = Math.round((segment - offsetX + 1) * ratio)
    const top = toY(max)
    context.fillRect(left, top, right - left, Math.max(toY(min) - top, Math.round(ratio)))
  }
}
