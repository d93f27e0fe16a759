import { memo } from 'react'
import { getBubbleOutline } from '../../scenes/getBubbleOutline'
import styles from './Section.module.css'

interface SectionBackgroundProps {
  width: number
  height: number
  scriptingMode: boolean
  isRecordingInSection: boolean
}

/** The speech bubble. In scripting mode it lies sunk into the page, as a text field does. */
export const SectionBackground = memo(function SectionBackground(props: SectionBackgroundProps) {
  const { width, height, scriptingMode, isRecordingInSection } = props
  const drawOutline = (look = '') => (
    <svg className={`${styles.outline} ${look}`} width={width} height={height} aria-hidden={true}>
      <path d={getBubbleOutline(width, height)} />
    </svg>
  )
  return (
    <>
      {drawOutline(isRecordingInSection ? styles.recording : '')}
      {scriptingMode && <div className={styles.shade} />}
      {scriptingMode && drawOutline(styles.scripting)}
    </>
  )
})
