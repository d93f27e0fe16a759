import { memo, type PointerEvent, useCallback, useEffect, useMemo, useRef } from 'react'
import { useProjectEditor, useProjectStore } from '../../../editor/useProjectStore'
import { sendLocalCommand } from '../../../foundation/commands/commandBus'
import { classNames } from '../../../foundation/screen/interfaceConstants'
import { useUiOptionsStore } from '../../../stores/useUiOptionsStore'
import { setPanelHeight, useWindowDimensions } from '../../../stores/useWindowDimensions'
import { useIsVideoPreviewShown } from '../../../views/transport/panelToggles'
import { useFrames } from '../../../views/transport/useFrames'
import styles from './PreviewPanel.module.css'
import { drawPreview, getPreviewSize } from './previewFrames'

/** The project's picture at the playhead. Without one it takes no room. */
export const PreviewPanel = memo(function PreviewPanel() {
  return useIsVideoPreviewShown() ? <Preview /> : null
})

function Preview() {
  const editor = useProjectEditor()
  const transcript = useProjectStore(state => state.transcript)
  const canvasWidth = useProjectStore(state => state.canvasWidth)
  const canvasHeight = useProjectStore(state => state.canvasHeight)
  const panelHeight = useWindowDimensions(state => state.panelHeights.preview)
  const isPlaying = useUiOptionsStore(state => state.isPlaying)
  const canvas = useRef<HTMLCanvasElement>(null)

  const size = useMemo(
    () => getPreviewSize(canvasWidth, canvasHeight, panelHeight, devicePixelRatio),
    [canvasWidth, canvasHeight, panelHeight],
  )
  const { player } = editor
  useEffect(() => {
    if (size.scale > 0) player.setPreviewScale(size.pixelWidth, size.pixelHeight, size.scale)
  }, [player, size])

  // biome-ignore lint/correctness/useExhaustiveDependencies: an edit may put another picture under the playhead.
  const draw = useCallback(() => drawPreview(canvas.current, player, size), [player, size, transcript])
  useFrames(draw, isPlaying, 'seek')

  return (
    <div className={`${styles.panel} ${classNames.eventHandlingBoundary}`} style={{ height: panelHeight }}>
      <canvas
        ref={canvas}
        style={{ width: size.width, height: size.height }}
        onMouseDown={event => event.button === 0 && sendLocalCommand('togglePlayPause')}
      />
      <Resizer height={panelHeight} />
    </div>
  )
}

function Resizer({ height }: { height: number }) {
  const heightAtTop = useRef(0)
  const begin = (event: PointerEvent) => {
    event.currentTarget.setPointerCapture(event.pointerId)
    heightAtTop.current = height - event.clientY
  }
  const move = (event: PointerEvent) => {
    if (event.currentTarget.hasPointerCapture(event.pointerId)) {
      setPanelHeight(heightAtTop.current + event.clientY, 'preview')
    }
  }
  return <div className={styles.resizer} onPointerDown={begin} onPointerMove={move} />
}
