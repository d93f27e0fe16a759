import { isMac } from '../../foundation/system/nodeShim'
import { getUiOptionsState } from '../../stores/useUiOptionsStore'
import { onZoomIn, onZoomOut } from './geometry/zoom'
import type { WaveformView } from './WaveformView'

const zoomFactorPerDelta = 0.1 / 125
/** A mouse wheel turns by notches, which are larger than this. */
const minimumMouseScroll = 50
const trackpadResetMilliseconds = 1000

type Wheel = Pick<WheelEvent, 'deltaX' | 'deltaY' | 'ctrlKey' | 'metaKey' | 'timeStamp'>

/** The wheel scrolls the waveform, and zooms it with Ctrl. A trackpad works the other way round. */
export function createWheelHandler(view: WaveformView): (event: Wheel) => void {
  let isTrackpad = false
  let lastTime = 0
  return ({ deltaX, deltaY, ctrlKey, metaKey, timeStamp }) => {
    if (timeStamp - lastTime >= trackpadResetMilliseconds) isTrackpad = false
    lastTime = timeStamp
    isTrackpad ||= deltaY !== 0 && Math.abs(deltaY) < minimumMouseScroll

    const vertical = isTrackpad || isMac ? -deltaY : deltaY
    if (vertical !== 0 && (isMac ? metaKey : ctrlKey)) {
      const zoom = vertical > 0 ? onZoomIn : onZoomOut
      zoom(Math.abs(vertical) * zoomFactorPerDelta)
    } else if (!getUiOptionsState().isPlaying) {
      view.scrollBy(deltaX || vertical)
    }
  }
}
