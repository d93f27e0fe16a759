import { useRef } from 'react'
import { volumeMeterGradient } from '../../../resources/visualConstants'
import { getMeterPosition } from './meterScales'
import { type LevelSource, useDbAnimation } from './useDbAnimation'
import styles from './VUMeter.module.css'

interface VUMeterProps {
  /** Null lets the meter fall to rest. */
  levels: LevelSource | null
  direction?: 'horizontal' | 'vertical'
  /** In place of green, yellow and red. */
  fill?: string
  'aria-label': string
}

const stops = volumeMeterGradient.map(({ color, position }) => `${color} ${100 * position}%`).join()

/** A solid band up to the mean level, and a faint one up to the peak. It fills the box that it is given. */
export function VUMeter({ levels, direction = 'horizontal', fill, 'aria-label': name }: VUMeterProps) {
  const rmsBand = useRef<HTMLDivElement>(null)
  const peakBand = useRef<HTMLDivElement>(null)
  const isVertical = direction === 'vertical'
  const background = fill ?? `linear-gradient(to ${isVertical ? 'top' : 'right'}, ${stops})`

  useDbAnimation(levels, (rmsDb, peakDb) => {
    const show = (band: HTMLElement | null, db: number) => {
      const hidden = `${(100 * (1 - getMeterPosition(db))).toFixed(1)}%`
      band?.style.setProperty('clip-path', isVertical ? `inset(${hidden} 0 0)` : `inset(0 ${hidden} 0 0)`)
    }
    show(rmsBand.current, rmsDb)
    show(peakBand.current, peakDb)
  })

  return (
    <div className={styles.meter} role="img" aria-label={name}>
      <div ref={peakBand} className={styles.peak} style={{ background }} />
      <div ref={rmsBand} style={{ background }} />
    </div>
  )
}
