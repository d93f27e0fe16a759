import { useCallback } from 'react'
import type { SegmentCache } from '../../../model/project/waveform/segmentCache'
import styles from './drawing.module.css'
import { drawSegments } from './drawSegments'
import { SharpCanvas } from './SharpCanvas'

interface WaveformSegmentsProps {
  cache: SegmentCache
  offsetX: number
  width: number
  height: number
}

export function WaveformSegments({ cache, offsetX, width, height }: WaveformSegmentsProps) {
  const draw = useCallback(
    (context: CanvasRenderingContext2D, ratio: number) =>
      drawSegments(context, ratio, cache, offsetX, width, height),
    [cache, offsetX, width, height],
  )
  return <SharpCanvas className={styles.segments} width={width} height={height} draw={draw} />
}
