import { useProjectStore } from '../../editor/useProjectStore'
import sharedStyles from '../../resources/sharedStyles.module.css'
import { strings } from '../../resources/strings'
import { SimpleButton } from '../../stylekit/SimpleButton'
import { getZoomValue, handleZoomChange, onZoomIn, onZoomOut, ZOOM_MAX, ZOOM_MIN } from './geometry/zoom'
import styles from './ZoomSlider.module.css'

const ZOOM_BUTTON_FACTOR = 0.1
const { zoomMinus, zoomPlus, zoomSlider } = strings.tooltips

export function ZoomSlider() {
  const zoom = useProjectStore(getZoomValue)
  return (
    <div className={styles.zoom}>
      <ZoomButton tooltip={zoomMinus} path="M2 7h10" onClick={() => onZoomOut(ZOOM_BUTTON_FACTOR)} />
      <input
        type="range"
        className={`${styles.slider} ${sharedStyles.keyboardFocusOutlineStyling}`}
        min={ZOOM_MIN}
        max={ZOOM_MAX}
        value={zoom}
        title={zoomSlider}
        aria-label={zoomSlider}
        onChange={event => handleZoomChange(event.target.valueAsNumber)}
        // While it has the keyboard, Space wouldn't play.
        onPointerUp={event => event.currentTarget.blur()}
      />
      <ZoomButton tooltip={zoomPlus} path="M2 7h10M7 2v10" onClick={() => onZoomIn(ZOOM_BUTTON_FACTOR)} />
    </div>
  )
}

function ZoomButton({ tooltip, path, onClick }: { tooltip: string; path: string; onClick(): void }) {
  return (
    <SimpleButton tooltip={tooltip} aria-label={tooltip} onClick={onClick}>
      <svg width={14} height={14} aria-hidden={true}>
        <path d={path} stroke="white" strokeWidth={2} strokeLinecap="round" />
      </svg>
    </SimpleButton>
  )
}
