/*
 * Draws the handles of one volume keyframe and reports presses and context menus on them, without
 * changing anything itself. Each handle carries its own grip, which says what a drag may change,
 * and its own kind of deletion; the parent decides from the event which of them applies.
 */
import type { MouseEvent, PointerEvent } from 'react'
import type { EditTime } from '../../../../engine/times'
import type { KeyframeDeletion } from '../../../editor/edits/volumeKeyframes'
import styles from './VolumeKeyframes.module.css'
import type { KeyframeGrip } from './volumeDrags'
import type { VolumePoint } from './volumeShape'

interface VolumeKeyframeProps {
  point: VolumePoint
  /**
   * Gets the deletion too, since the keys held during a press can make it a deletion instead of a
   * drag.
   */
  onPress(press: PointerEvent, time: EditTime, grip: KeyframeGrip, edit: KeyframeDeletion): void
  onMenu(event: MouseEvent, time: EditTime, edit: KeyframeDeletion): void
}

/** One handle; for a step, one for each level and a bar between them that moves it in time. */
export function VolumeKeyframe({ point: { time, x, leftY, rightY }, onPress, onMenu }: VolumeKeyframeProps) {
  // The line begins there: nothing arrives, and it can't be moved.
  const isFirstKeyframe = time === 0
  // Differing levels at time 0 still get a single handle, on the leaving level.
  const isStep = leftY !== rightY && !isFirstKeyframe
  const top = Math.min(leftY, rightY)
  const height = Math.abs(leftY - rightY)
  // The pill marks the middle of the bar: for a step 50 high it is 20 high and begins 15 below the
  // top.
  const pillHeight = Math.min(height, 20)
  const listen = (grip: KeyframeGrip, edit: KeyframeDeletion) => ({
    onPointerDown: (press: PointerEvent) => onPress(press, time, grip, edit),
    onContextMenu: (event: MouseEvent) => onMenu(event, time, edit),
  })
  // Later shapes lie on top in SVG, so the round handles take the pointer where they overlap the
  // bar's ends.
  return (
    <g className={styles.keyframe} transform={`translate(${x})`} data-testid="volume-keyframe">
      {isStep && (
        <>
          <rect
            className={styles.stepGrip}
            x={-5}
            y={top}
            width={10}
            height={height}
            {...listen({ time: true }, 'delete')}
          />
          <line className={styles.line} y1={leftY} y2={rightY} />
          <rect
            className={styles.pill}
            x={-2}
            y={top + (height - pillHeight) / 2}
            width={4}
            height={pillHeight}
            rx={2}
          />
          <circle className={styles.handle} cy={leftY} r={5} {...listen({ left: true }, 'delete-left')} />
        </>
      )}
      <circle
        className={styles.handle}
        cy={rightY}
        r={5}
        {...listen(
          isStep ? { right: true } : { time: !isFirstKeyframe, left: true, right: true },
          'delete-right',
        )}
      />
    </g>
  )
}
