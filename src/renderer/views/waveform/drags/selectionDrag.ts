import { sendLocalCommand } from '../../../foundation/commands/commandBus'
import { getUiOptionsState } from '../../../stores/useUiOptionsStore'
import type { Drag } from '../../controls/pointerDrag'
import type { WaveformView } from '../WaveformView'
import { EdgeScroller } from './EdgeScroller'

/** Milliseconds in which a press stays a click, however the hand shakes. */
const dragToleranceTime = 100

/** A click moves the playhead and a drag selects. With Shift, the nearer end of the selection comes to the pointer. */
export function pressWaveform(view: WaveformView, x: number, isShiftHeld: boolean): Drag | null {
  const { editing, playback, selectionManager } = view.editor
  const time = view.calculator.getBoundedTimeFromRelativeX(x)
  const range = selectionManager.currentSelection
  if (range && getUiOptionsState().isEditingWordBoundary && range[0] <= time && time <= range[1]) return null
  if (!isShiftHeld) return dragSelection(view, time, false, dragToleranceTime)

  const anchor = range ? range[time > (range[0] + range[1]) / 2 ? 0 : 1] : playback.getPlaybackEditTime()
  editing.selectRegion(getDirection(anchor, time), [anchor, time], 'none', true)
  return dragSelection(view, anchor, true, dragToleranceTime)
}

/** The anchor is the end that stays. */
export const pressSelectionHandle = (view: WaveformView, anchor: number) =>
  dragSelection(view, anchor, true, 0)

function dragSelection(view: WaveformView, anchor: number, isModifying: boolean, tolerance: number): Drag {
  const { editing, selectionManager } = view.editor
  const dragsFrom = performance.now() + tolerance
  let hasMoved = false
  const scroller = new EdgeScroller(view, time =>
    editing.selectRegion(getDirection(anchor, time), [anchor, time], 'none', true),
  )

  function commit(releaseX: number | undefined): void {
    const { currentSelection, selectionDirection } = selectionManager
    if (hasMoved && currentSelection) {
      editing.selectRegion(selectionDirection, currentSelection, isModifying ? 'none' : 'seekStart')
    } else if (releaseX === undefined) {
      // Broken off before it was a drag, so it is no click either.
    } else if (isModifying) {
      const time = view.calculator.getBoundedTimeFromRelativeX(releaseX)
      editing.selectRegion(selectionDirection, [anchor, time], 'none')
    } else {
      sendLocalCommand('seek', anchor, true)
    }
  }

  return {
    move({ x }) {
      if (performance.now() < dragsFrom) return
      hasMoved = true
      scroller.moveTo(x)
    },
    end(place) {
      scroller.stop()
      view.withViewLocked(() => commit(place?.x))
    },
  }
}

const getDirection = (anchor: number, time: number) => (time > anchor ? 'ascending' : 'descending')
