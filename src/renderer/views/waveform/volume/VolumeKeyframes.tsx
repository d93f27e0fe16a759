/*
 * Draws the volume line of the selected span and turns pointer input on it into edits. Each render
 * computes the shape from the volume model and the keyframe times in the store, then draws it as
 * paths with handles on top. A press either adds or deletes a keyframe at once or starts a drag,
 * for which an editor is put together from the current view and selection. Menu requests leave as
 * a command.
 */
import { type MouseEvent, type PointerEvent, useRef, useState } from 'react'
import type { EditTime } from '../../../../engine/times'
import {
  addVolumeKeyframe,
  deleteVolumeKeyframe,
  type KeyframeDeletion,
} from '../../../editor/edits/volumeKeyframes'
import { useProjectStore } from '../../../editor/useProjectStore'
import { sendCommand } from '../../../foundation/commands/commandBus'
import { clamp } from '../../../foundation/values/numeric'
import { ignoreTremble, isPrimaryPress, usePointerDrag } from '../../controls/pointerDrag'
import type { TimeSpan } from '../geometry/WaveformCalculator'
import type { WaveformView } from '../WaveformView'
import { VolumeKeyframe } from './VolumeKeyframe'
import styles from './VolumeKeyframes.module.css'
import { type KeyframeGrip, pressKeyframe, pressVolumeLine, type VolumeEditor } from './volumeDrags'
import { createScale } from './volumeScale'
import { getVolumeShape } from './volumeShape'

interface VolumeKeyframesProps {
  view: WaveformView
  selection: TimeSpan
  height: number
}

/** The volume line inside the selection, to be shaped with the pointer. */
export function VolumeKeyframes({ view: { project, calculator }, selection, height }: VolumeKeyframesProps) {
  // Needed for the drawing's place on the screen and as the element that holds the pointer during
  // a handle's drag.
  const drawing = useRef<SVGSVGElement>(null)
  const startDrag = usePointerDrag()
  const keyframeTimes = useProjectStore(state => state.volumeKeyframeTimes)
  // Once: the axis mustn't move under a drag.
  const [scale] = useState(() => createScale(project.volumeModel))
  // The scale works in hundredths of the height, so a y of 25 becomes 50 in a drawing 200 high.
  const levelToY = (level: number) => (scale.getYCoordinateFromLevel(level) / 100) * height
  const { keyframes, ranges } = getVolumeShape(
    project.volumeModel,
    keyframeTimes,
    selection,
    calculator,
    levelToY,
  )
  // Each range becomes a subpath of its own, all joined in one path element. The area, shadow,
  // line and grip thus follow the same points.
  const outline = (toPath: (x1: number, y1: number, x2: number, y2: number) => string) =>
    ranges.map(range => toPath(...range)).join('')

  const openEditor = (): VolumeEditor => {
    // Measured at the press and kept for the whole drag. With the top at 300 and a height of 200,
    // a pointer at 350 reads the scale at 25.
    const { top } = drawing.current!.getBoundingClientRect()
    const getDecibels = (y: number) => scale.getDbFromYCoordinate((100 * (y - top)) / height)
    return { project, calculator, selection, scale, getDecibels }
  }
  // Held inside the selection, so that a press at its very edge can't add a keyframe outside.
  const timeAt = ({ clientX }: MouseEvent) => clamp(calculator.getTimeFromRelativeX(clientX), ...selection)
  const addKeyframe = (event: MouseEvent) => addVolumeKeyframe(project, timeAt(event))
  const showAddContextMenu = (event: MouseEvent) => showMenu(event, timeAt(event), 'add')

  function pressLine(press: PointerEvent): void {
    // Alt alone adds a keyframe; with Shift as well, or without Alt, the press starts a drag of
    // the line.
    if (!press.altKey || press.shiftKey)
      startDrag(press, place => ignoreTremble(place, pressVolumeLine(openEditor(), place.y)))
    else if (isPrimaryPress(press)) addKeyframe(press)
  }

  function pressHandle(
    press: PointerEvent,
    time: EditTime,
    grip: KeyframeGrip,
    edit: KeyframeDeletion,
  ): void {
    // Returns for other buttons too, so that this pair of keys never starts a drag. Alt alone
    // still drags a handle.
    if (press.altKey && press.shiftKey) {
      if (isPrimaryPress(press)) deleteVolumeKeyframe(project, time, edit)
      return
    }
    // The drawing keeps the pointer: a keyframe at another time is another element.
    startDrag(press, () => pressKeyframe(openEditor(), time, grip), drawing.current)
  }

  // The grip is an unbroken band reaching 5 pixels above and below the line. The handles come
  // after it and so get the pointer first where both lie.
  return (
    <svg ref={drawing} className={styles.drawing} width={calculator.width} height={height} aria-hidden={true}>
      <path
        className={styles.area}
        d={outline((x1, y1, x2, y2) => `M${x1} ${height}V${y1}L${x2} ${y2}V${height}z`)}
      />
      <path className={styles.shadow} d={outline((x1, y1, x2, y2) => `M${x1} ${y1 + 1}L${x2} ${y2 + 1}`)} />
      <path className={styles.line} d={outline((x1, y1, x2, y2) => `M${x1} ${y1}L${x2} ${y2}`)} />
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the line is shaped with the pointer only */}
      <path
        className={styles.lineGrip}
        data-testid="volume-line"
        d={outline((x1, y1, x2, y2) => `M${x1} ${y1 - 5}L${x2} ${y2 - 5}v10L${x1} ${y1 + 5}z`)}
        onPointerDown={pressLine}
        onDoubleClick={addKeyframe}
        onContextMenu={showAddContextMenu}
      />
      {keyframes.map(point => (
        <VolumeKeyframe key={point.time} point={point} onPress={pressHandle} onMenu={showMenu} />
      ))}
    </svg>
  )
}

function showMenu(event: MouseEvent, time: EditTime, edit: KeyframeDeletion | 'add'): void {
  // Keeps the browser's own menu away; stopping the event keeps the elements around from answering
  // the same click.
  event.preventDefault()
  event.stopPropagation()
  sendCommand('showVolumeKeyframeMenu', event.clientX, event.clientY, time, edit)
}
