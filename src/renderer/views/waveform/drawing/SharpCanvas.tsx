import { useLayoutEffect, useRef, useSyncExternalStore } from 'react'

interface SharpCanvasProps {
  width: number
  height: number
  className?: string
  /** In the screen's own pixels, of which `ratio` make one of the page. Another function draws anew. */
  draw(context: CanvasRenderingContext2D, ratio: number): void
}

/** A canvas with as many pixels as the screen has there. */
export function SharpCanvas({ width, height, className, draw }: SharpCanvasProps) {
  const canvas = useRef<HTMLCanvasElement>(null)
  const ratio = usePixelRatio()
  const [columns, rows] = [width, height].map(size => Math.max(1, Math.round(size * ratio)))
  useLayoutEffect(() => {
    const context = canvas.current?.getContext('2d')
    if (!context) return
    const drawAnew = () => {
      context.clearRect(0, 0, columns, rows)
      draw(context, ratio)
    }
    drawAnew()
    // The picture is lost when the browser's graphics process restarts.
    context.canvas.addEventListener('contextrestored', drawAnew)
    return () => context.canvas.removeEventListener('contextrestored', drawAnew)
  }, [draw, ratio, columns, rows])
  // From the rounded size: stretched by half a pixel, the picture would blur.
  const style = { width: columns / ratio, height: rows / ratio }
  return <canvas ref={canvas} className={className} width={columns} height={rows} style={style} />
}

/** It changes when the window moves to another screen. */
export const usePixelRatio = () => useSyncExternalStore(watchPixelRatio, () => devicePixelRatio)

function watchPixelRatio(onChange: () => void): () => void {
  const listening = new AbortController()
  const watch = () =>
    matchMedia(`(resolution: ${devicePixelRatio}dppx)`).addEventListener(
      'change',
      () => {
        watch()
        onChange()
      },
      { once: true, signal: listening.signal },
    )
  watch()
  return () => listening.abort()
}
