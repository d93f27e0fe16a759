/*
 * Turns an estimated finish into a line of text in whole minutes, or into nothing without an
 * estimate.
 */
import { minuteInMilliseconds } from '../../foundation/constants'
import { strings } from '../../resources/strings'
import styles from './ProgressTrack.module.css'

export function timeRemainingText(remainingMs: number): string {
  // Rounds up, so 60,001 ms gives 2. An estimate already passed gives zero or less and reads as
  // one minute.
  const minutes = Math.ceil(remainingMs / minuteInMilliseconds)
  const { manyMinutesRemaining, oneMinuteRemaining } = strings.progress
  return minutes > 1 ? manyMinutesRemaining.replace('{MINUTES}', String(minutes)) : oneMinuteRemaining
}

/** The line under a progress bar; both times in milliseconds since the epoch. */
export function timeRemaining(now: number, estimatedFinish: number | null) {
  if (estimatedFinish === null) return null
  return <p className={styles.timeRemaining}>{timeRemainingText(estimatedFinish - now)}</p>
}
