import type { PointerEventHandler } from 'react'
import type { EditUnits } from '../../../../engine/times'
import { zIndex } from '../../../foundation/screen/interfaceConstants'
import type { TimeSpan, WaveformCalculator } from '../geometry/WaveformCalculator'
import styles from './drawing.module.css'

interface WordBoxOverlayProps {
  calculator: WaveformCalculator
  selection: TimeSpan
  projectDuration: EditUnits
  onHandlePress: PointerEventHandler
}

/** The two handles on the word whose boundaries are being edited. The project's own ends can't be moved. */
export function WordBoxOverlay({
  calculator,
  selection,
  projectDuration,
  onHandlePress,
}: WordBoxOverlayProps) {
  const [start, end] = selection
  const onPointerDown: PointerEventHandler = press => {
    // So no mouse event follows, with which the document would end the editing.
    press.preventDefault()
    onHandlePress(press)
  }
  return (
    <div
      className={styles.wordBoxOverlay}
      style={{ ...calculator.getShownPlace(selection), zIndex: zIndex.wordBoxOverlay }}
    >
      <div className={styles.startBoundary} data-is-hidden={start === 0} onPointerDown={onPointerDown}>
        |||
      </div>
      <div
        className={styles.endBoundary}
        data-is-hidden={end === projectDuration}
        onPointerDown={onPointerDown}
      >
        |||
      </div>
    </div>
  )
}
