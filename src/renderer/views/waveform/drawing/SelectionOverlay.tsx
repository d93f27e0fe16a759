import type { PointerEvent } from 'react'
import type { EditTime } from '../../../../engine/times'
import { classNames, zIndex } from '../../../foundation/screen/interfaceConstants'
import type { TimeSpan, WaveformCalculator } from '../geometry/WaveformCalculator'
import styles from './drawing.module.css'

const { selectionHandle, waveformPanel } = classNames.testClasses

interface SelectionOverlayProps {
  calculator: WaveformCalculator
  selection: TimeSpan
  hasHandles: boolean
  /** The anchor is the end that stays. */
  onHandlePress(press: PointerEvent, anchor: EditTime): void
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
      className={`${styles.selection} ${waveformPanel.styledSelection}`}
      data-is-hidden={start === end}
      style={{ ...calculator.getShownPlace(selection), zIndex: zIndex.selection }}
    >
      {hasHandles && (
        <>
          <div
            className={`${styles.leftHandle} ${selectionHandle}`}
            onPointerDown={press => onHandlePress(press, end)}
          />
          <div
            className={`${styles.rightHandle} ${selectionHandle}`}
            onPointerDown={press => onHandlePress(press, start)}
          />
        </>
      )}
    </div>
  )
}
