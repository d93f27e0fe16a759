import type { PointerEvent } from 'react'
import { classNames, zIndex } from '../../../foundation/screen/interfaceConstants'
import type { TimeSpan, WaveformCalculator } from '../geometry/WaveformCalculator'
import styles from './drawing.module.css'

interface SelectionOverlayProps {
  calculator: WaveformCalculator
  selection: TimeSpan
  hasHandles: boolean
  /** The anchor is the end that stays. */
  onHandlePress(press: PointerEvent, anchor: number): void
}

/** The frame around the selected sound, which is resized by its sides. */
export function SelectionOverlay({
  calculator,
  selection,
  hasHandles,
  onHandlePress,
}: SelectionOverlayProps) {
  const [start, end] = selection
  return (
    <div
      className={`${styles.selection} ${classNames.testClasses.waveformPanel.styledSelection}`}
      data-is-hidden={start === end}
      style={{ ...calculator.getShownPlace(selection), zIndex: zIndex.selection }}
    >
      {hasHandles && <div className={styles.leftHandle} onPointerDown={press => onHandlePress(press, end)} />}
      {hasHandles && (
        <div className={styles.rightHandle} onPointerDown={press => onHandlePress(press, start)} />
      )}
    </div>
  )
}
