import { type CSSProperties, type KeyboardEvent, memo, type PointerEvent } from 'react'
import { useProjectEditor, useProjectStore } from '../../../editor/useProjectStore'
import { gainMaxDb, minDb } from '../../../foundation/constants'
import { inverseNormalize, normalize, roundToOneDecimal } from '../../../foundation/values/numeric'
import { accessibilityStrings } from '../../../resources/accessibility'
import { strings } from '../../../resources/strings'
import { DragBatch } from '../../controls/DragBatch'
import { usePointerDrag } from '../../controls/pointerDrag'
import { isResetClick, useResetClick } from '../../controls/useResetClick'
import {
  gainSliderRange,
  getGainSliderDb,
  getGainSliderValue,
  stepGain,
} from '../../recording/meter/meterScales'
import styles from './OutputMeter.module.css'

const THUMB_SIZE = 20
const names = accessibilityStrings.gainSlider
const { min, max } = gainSliderRange
const directions: Record<string, 1 | -1 | undefined> = {
  ArrowUp: 1,
  ArrowRight: 1,
  ArrowDown: -1,
  ArrowLeft: -1,
}

/** From 0 at the bottom to 1. */
const getPosition = (decibels: number) => normalize(getGainSliderValue(decibels), min, max)
const getDecibels = (position: number) =>
  roundToOneDecimal(getGainSliderDb(inverseNormalize(position, min, max)))

/** The fader for all that is played and exported. */
export const OutputGainSlider = memo(function OutputGainSlider() {
  const editor = useProjectEditor()
  const outputDb = useProjectStore(state => state.outputDb)
  const startDrag = usePointerDrag()
  const onClick = useResetClick(() => editor.playback.setOutputDb(0))
  const position = getPosition(outputDb)

  function press(event: PointerEvent) {
    if (isResetClick(event)) return
    const { bottom, height } = event.currentTarget.getBoundingClientRect()
    const isOnThumb = event.target !== event.currentTarget
    const travel = height - THUMB_SIZE
    startDrag(event, start => {
      const { project } = editor
      const batch = new DragBatch(project)
      // The thumb stays where it was taken, and jumps to a press beside it.
      const lowestY = isOnThumb ? start.y + position * travel : bottom - THUMB_SIZE / 2
      const move = ({ y }: { y: number }) =>
        batch.update(() => project.setOutputDb(getDecibels((lowestY - y) / travel)), false)
      if (!isOnThumb) move(start)
      return { move, end: () => batch.close(false) }
    })
  }

  function onKeyDown(event: KeyboardEvent) {
    const direction = directions[event.key]
    if (!direction) return
    // The arrows would also move the selection of words.
    event.preventDefault()
    event.stopPropagation()
    editor.playback.setOutputDb(roundToOneDecimal(stepGain(outputDb, direction)))
  }

  const text = Number.isFinite(outputDb) ? outputDb.toFixed(1) : strings.negativeInf
  return (
    <fieldset className={styles.fader} aria-label={names.outputGroup}>
      <div
        className={styles.track}
        style={{ '--position': position, '--unity': getPosition(0) } as CSSProperties}
        role="slider"
        tabIndex={0}
        aria-orientation="vertical"
        aria-label={names.outputLabel(text)}
        aria-valuetext={names.valueText(text)}
        aria-valuemin={minDb}
        aria-valuemax={gainMaxDb}
        aria-valuenow={Math.max(roundToOneDecimal(outputDb), minDb)}
        onPointerDown={press}
        onClick={onClick}
        onKeyDown={onKeyDown}
        // While it has the keyboard, the arrows wouldn't select words.
        onPointerUp={event => event.currentTarget.blur()}
      >
        <div className={styles.thumb} />
      </div>
    </fieldset>
  )
})
