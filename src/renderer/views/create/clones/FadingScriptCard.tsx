import type { ReactNode } from 'react'
import styles from './FadingScriptCard.module.css'

interface FadingScriptCardProps {
  text: string
  /** The seconds until the recording, which runs at 0. The text comes out from under its veil as they pass. */
  countdown: number | 'waiting'
  children?: ReactNode
}

export const FadingScriptCard = ({ text, countdown, children }: FadingScriptCardProps) => (
  <div className={styles.card} data-countdown={countdown}>
    <div className={styles.text}>{text}</div>
    <div className={styles.veil}>{children}</div>
  </div>
)
