/*
 * Draws the meter's scale from 0 down to -60 dB, with a number only on the ticks listed in
 * meterDbTicks; -49 has a mark, but -51 is left out.
 */
import { memo } from 'react'
import { meterDbTicks } from '../../../foundation/constants'
import { getMeterPosition } from '../../recording/meter/meterScales'
import styles from './OutputMeter.module.css'

/** Every decibel, and every second one where the scale is narrowest. */
const allDbTicks = Array.from({ length: 61 }, (_, index) => -index).filter(
  tick => tick > -50 || tick % 2 === 0,
)

export const LevelNumbers = memo(function LevelNumbers() {
  return (
    <div className={styles.scale} aria-hidden={true}>
      {allDbTicks.map(tick => {
        // The meter position counts upwards and top counts downwards, so 0.75 becomes 25.00%.
        const style = { top: `${(100 * (1 - getMeterPosition(tick))).toFixed(2)}%` }
        return meterDbTicks.includes(tick) ? (
          <div key={tick} className={styles.major} style={style}>
            <span>{Math.abs(tick)}</span>
          </div>
        ) : (
          <div key={tick} style={style} />
        )
      })}
    </div>
  )
})
