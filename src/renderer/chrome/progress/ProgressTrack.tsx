import styles from './ProgressTrack.module.css'

interface ProgressTrackProps {
  /** In percent; null when nobody knows how far the work is. */
  value: number | null
  'aria-label'?: string
}

/** A moving bar, filled as far as the work has come. */
export function ProgressTrack({ value, 'aria-label': ariaLabel }: ProgressTrackProps) {
  return (
    <div
      className={styles.track}
      role="progressbar"
      aria-label={ariaLabel}
      aria-valuenow={value ?? undefined}
      aria-valuemin={0}
      aria-valuemax={100}
    >
      <div className={styles.fill} style={{ width: `${value ?? 100}%` }}>
        <div className={styles.band} />
      </div>
    </div>
  )
}
