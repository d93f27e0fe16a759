import { type ReactNode, useRef, useState } from 'react'
import type { EditTime } from '../../../engine/times'
import type { ThumbnailStatus } from '../../editor/thumbnails/SectionThumbnailGenerator'
import type { ScriptSection } from '../../model/transcript/sections/ScriptSection'
import styles from './SceneThumbnail.module.css'
import { useDrawThumbnail } from './useDrawThumbnail'

interface SceneThumbnailProps {
  start: EditTime
  end: EditTime
  signature: string
  /** Stands in for a frame that can't be had. */
  fallback?: ReactNode
}

export const getThumbnailSignature = (section: ScriptSection | null) =>
  section?.paragraphs[0]?.[0]?.id ?? 'no-section'

/** A frame of a scene's video. It fills what it stands in, and takes its corners. */
export function SceneThumbnail({ start, end, signature, fallback }: SceneThumbnailProps) {
  const canvas = useRef<HTMLCanvasElement>(null)
  const [status, setStatus] = useState<ThumbnailStatus | 'idle'>('idle')
  useDrawThumbnail(canvas, start, end, signature, setStatus)
  return (
    <>
      <canvas ref={canvas} className={styles.thumbnail} data-thumbnail={status} />
      {status === 'failed' && fallback}
    </>
  )
}
