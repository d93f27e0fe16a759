import { useLayoutEffect, useRef } from 'react'
import type { StoreApi } from 'zustand/vanilla'
import { zIndex } from '../../../foundation/screen/interfaceConstants'
import { clamp } from '../../../foundation/values/numeric'
import { overhang } from '../geometry/WaveformCalculator'
import styles from './drawing.module.css'
import { usePixelRatio } from './SharpCanvas'

interface WaveformPlayheadProps {
  x: StoreApi<number>
  panelWidth: number
  /** Behind the words instead of above everything. */
  isInBackground: boolean
}

export function WaveformPlayhead({ x, panelWidth, isInBackground }: WaveformPlayheadProps) {
  const element = useRef<HTMLDivElement>(null)
  const ratio = usePixelRatio()
  useLayoutEffect(() => {
    const { style } = element.current!
    const place = (left: number) => {
      // Its line covers the column of the segment that it stands in.
      const column = Math.floor(clamp(left, -overhang, panelWidth + overhang) * ratio) / ratio
      style.transform = `translateX(${column}px)`
    }
    place(x.getState())
    return x.subscribe(place)
  }, [x, panelWidth, ratio])

  return (
    <div
      ref={element}
      className={styles.playhead}
      data-testid="waveform-playhead"
      style={{ zIndex: isInBackground ? undefined : zIndex.playhead }}
    >
      <svg width={13} height={22} aria-hidden={true}>
        <path
          d="M3 2h7a3 3 0 0 1 3 3v8a4 4 0 0 1-1 2.5L6.5 22 1 15.5A4 4 0 0 1 0 13V5a3 3 0 0 1 3-3z"
          fill="white"
        />
      </svg>
    </div>
  )
}
