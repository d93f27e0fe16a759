/*
 * Shows the player's current frame on a canvas and lets the user drag the panel's height. Canvas
 * size, panel height and pixel ratio give one size object, from which the player learns its scale
 * and the canvas its dimensions. Dragging writes the panel height to the window store, and it
 * comes back from there as a new size.
 */
import { memo, useCallback, useEffect, useMemo, useRef } from 'react'
import { useProject, useProjectEditor, useProjectStore } from '../../../editor/useProjectStore'
import { sendLocalCommand } from '../../../foundation/commands/commandBus'
import { buttonNumbers } from '../../../foundation/constants'
import { classNames } from '../../../foundation/screen/interfaceConstants'
import { accessibilityStrings } from '../../../resources/accessibility'
import { useUiOptionsStore } from '../../../stores/useUiOptionsStore'
import { setPanelHeight, useWindowDimensions } from '../../../stores/useWindowDimensions'
import { type Drag, type PointerPlace, usePointerDrag } from '../../../views/controls/pointerDrag'
import { useFrames } from '../../../views/controls/useFrames'
import { useIsVideoPreviewShown } from '../../../views/transport/panelToggles'
import styles from './PreviewPanel.module.css'
import { drawPreview, getPreviewSize } from './previewFrames'

/** The project's picture at the playhead. Without one it takes no room. */
export const PreviewPanel = memo(function PreviewPanel() {
  // Preview is mounted only while it is shown, so a hidden panel holds none of its subscriptions.
  return useIsVideoPreviewShown() ? <Preview /> : null
})

function Preview() {
  const editor = useProjectEditor()
  // Another project brings another player.
  useProject()
  const canvasWidth = useProjectStore(state => state.canvasWidth)
  const canvasHeight = useProjectStore(state => state.canvasHeight)
  const panelHeight = useWindowDimensions(state => state.panelHeights.preview)
  const isPlaying = useUiOptionsStore(state => state.isPlaying)
  const canvas = useRef<HTMLCanvasElement>(null)

  // Stays the same object until a dimension changes, because a new identity runs the effect below
  // again and rebuilds the draw callback.
  const size = useMemo(
    () => getPreviewSize(canvasWidth, canvasHeight, panelHeight, devicePixelRatio),
    [canvasWidth, canvasHeight, panelHeight],
  )
  const { player } = editor
  useEffect(() => {
    // With a scale of 0 there is nothing to draw, and drawPreview returns early too.
    if (size.scale > 0) player.setPreviewScale(size.pixelWidth, size.pixelHeight, size.scale)
  }, [player, size])

  const draw = useCallback(() => drawPreview(canvas.current, player, size), [player, size])
  const onFrameChange = useCallback((redraw: () => void) => player.onFrameChange(redraw), [player])
  useFrames(draw, isPlaying, onFrameChange)

  return (
    <div className={`${styles.panel} ${classNames.eventHandlingBoundary}`} style={{ height: panelHeight }}>
      <canvas
        ref={canvas}
        role="img"
        aria-label={accessibilityStrings.videoPreview}
        style={{ width: size.width, height: size.height }}
        onMouseDown={event =>
          event.button === buttonNumbers.leftButton && sendLocalCommand('togglePlayPause')
        }
      />
      <Resizer height={panelHeight} />
    </div>
  )
}

function Resizer({ height }: { height: number }) {
  const startDrag = usePointerDrag()
  const begin = (from: PointerPlace): Drag => ({
    // The drag keeps the height of the moment it was pressed, though the panel is redrawn
    // meanwhile. Pressed at y = 300 with a height of 280, a move to 340 gives 280 + 40 = 320.
    // Adding to the current height would count the same distance repeatedly.
    move: ({ y }) => setPanelHeight(Math.round(height + y - from.y), 'preview'),
    end() {},
  })
  return <div className={styles.resizer} onPointerDown={press => startDrag(press, begin)} />
}
