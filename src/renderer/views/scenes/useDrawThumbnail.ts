import { type RefObject, useEffect } from 'react'
import type { EditTime } from '../../../engine/times'
import type {
  SectionThumbnailGenerator,
  ThumbnailStatus,
} from '../../editor/thumbnails/SectionThumbnailGenerator'
import type { ThumbnailDrawCall } from '../../editor/thumbnails/ThumbnailCache'
import { useProjectEditor, useProjectStore } from '../../editor/useProjectStore'

/** Keeps the frame from the middle of a scene on the canvas, for as long as that is in sight. */
export function useDrawThumbnail(
  canvas: RefObject<HTMLCanvasElement | null>,
  start: EditTime,
  end: EditTime,
  signature: string,
  onStatus: (status: ThumbnailStatus) => void,
): void {
  const { thumbnails } = useProjectEditor()
  const projectWidth = useProjectStore(state => state.canvasWidth)
  const projectHeight = useProjectStore(state => state.canvasHeight)
  useEffect(() => {
    if (!canvas.current) return
    const drawCall = { projectWidth, projectHeight, sectionDuration: end - start, signature }
    return drawWhileVisible(thumbnails, canvas.current, drawCall, start + (end - start) / 2, onStatus)
  }, [thumbnails, canvas, projectWidth, projectHeight, start, end, signature, onStatus])
}

function drawWhileVisible(
  thumbnails: SectionThumbnailGenerator,
  canvas: HTMLCanvasElement,
  drawCall: ThumbnailDrawCall,
  time: EditTime,
  onStatus: (status: ThumbnailStatus) => void,
): () => void {
  let status: ThumbnailStatus = 'loading'
  let isVisible = false
  let pendingFrame: number | undefined

  function drawSoon(): void {
    if (!isVisible) return
    pendingFrame ??= requestAnimationFrame(() => {
      pendingFrame = undefined
      status = thumbnails.drawThumbnail(canvas, drawCall, time)
      onStatus(status)
    })
  }

  const observer = new IntersectionObserver(entries => {
    isVisible = entries.at(-1)!.isIntersecting
    drawSoon()
  })
  observer.observe(canvas)
  const stopListening = thumbnails.onFrameChange(change => {
    if (change === 'edited' || (change === 'ready' && status === 'loading')) drawSoon()
  })
  return () => {
    stopListening()
    observer.disconnect()
    if (pendingFrame !== undefined) cancelAnimationFrame(pendingFrame)
    thumbnails.cache.disposeImageData(drawCall.signature)
  }
}
