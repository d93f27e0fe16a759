/*
 * Draws the waveform editor as stacked layers and turns pointer, wheel and click events into drags
 * and commands. One WaveformView lives as long as the component: its picture store drives
 * rendering, and its calculator converts between x and time. A press goes to startDrag with a
 * function that builds the drag belonging to that layer, and these drags are given the view to
 * work on.
 */
import { type CSSProperties, type MouseEvent, useEffect, useRef, useState } from 'react'
import { useStore } from 'zustand'
import { useProjectEditor } from '../../editor/useProjectStore'
import { sendLocalCommand } from '../../foundation/commands/commandBus'
import { waveformEditorPanelDimensions } from '../../foundation/screen/interfaceConstants'
import { palette } from '../../resources/palette'
import { ignoreTremble, usePointerDrag } from '../controls/pointerDrag'
import { pressRuler } from './drags/playheadDrag'
import { pressSelectionHandle, pressWaveform } from './drags/selectionDrag'
import { pressSelectedWords, pressWordBoundary } from './drags/timingDrags'
import { SelectionOverlay } from './drawing/SelectionOverlay'
import { WaveformPlayhead } from './drawing/WaveformPlayhead'
import { WaveformSegments } from './drawing/WaveformSegments'
import { WaveformTimeline } from './drawing/WaveformTimeline'
import { WaveformUndeletePoints } from './drawing/WaveformUndeletePoints'
import { WordBoxContainer } from './drawing/WordBoxContainer'
import { WordBoxOverlay } from './drawing/WordBoxOverlay'
import { VolumeKeyframes } from './volume/VolumeKeyframes'
import styles from './WaveformPanel.module.css'
import { WaveformScrollbar } from './WaveformScrollbar'
import { WaveformView } from './WaveformView'
import { createWheelHandler } from './wheel'

const { timelineHeight, wordBoxHeight, scrollbarHeight, heightForThingsOtherThanWaveform } =
  waveformEditorPanelDimensions

/**
 * The layers of the waveform, from back to front, and what a press on each begins. It shows the project that is open
 * when it appears, and spans the window: a pointer's x in the window is its x in the panel.
 */
export function WaveformPanel({ height }: { height: number }) {
  const editor = useProjectEditor()
  // Built once by the initializer, so an editor that changes later isn't picked up.
  // WaveformContainer therefore remounts the panel by its key for another project.
  const [view] = useState(() => new WaveformView(editor))
  const picture = useStore(view.picture)
  const panel = useRef<HTMLDivElement>(null)
  const startDrag = usePointerDrag()
  // What follow returns becomes the effect's cleanup, which React runs when the panel goes away.
  useEffect(() => view.follow(), [view])
  useEffect(() => {
    const element = panel.current!
    const handleWheel = createWheelHandler(view)
    // React's own listener can't keep Ctrl and the wheel from zooming the whole page.
    const onWheel = (event: WheelEvent) => {
      event.preventDefault()
      handleWheel(event)
    }
    // In a passive listener preventDefault has no effect, hence the option. The cleanup must name
    // the same function, or the listener would stay on the element.
    element.addEventListener('wheel', onWheel, { passive: false })
    return () => element.removeEventListener('wheel', onWheel)
  }, [view])

  const { calculator, project } = view
  const { cache, offsetX, width, selection, isEditingWordBoundary, growingSilenceId } = picture
  // The other parts take a fixed height, so a low panel can leave the sound none at all, but never
  // a negative one.
  const waveformHeight = Math.max(0, height - heightForThingsOtherThanWaveform)
  // The colour shows which kind of editing is on, and reaches the layers both as a CSS variable
  // and as a prop.
  const selectionColor = isEditingWordBoundary ? palette.accentGreen : palette.accentYellow
  const style = {
    height,
    '--timeline-height': `${timelineHeight}px`,
    '--waveform-height': `${waveformHeight}px`,
    '--word-box-height': `${wordBoxHeight}px`,
    '--selection-color': selectionColor,
  } as CSSProperties

  // A click inside the selection, its ends included, keeps the editing of a word boundary going:
  // with a selection from 2 to 5, a click at 5 does nothing and one at 5.1 sends the command.
  // Without a selection each click sends it.
  function onClick({ clientX }: MouseEvent): void {
    const time = calculator.getBoundedTimeFromRelativeX(clientX)
    if (!selection || time < selection[0] || time > selection[1]) sendLocalCommand('disableEditWordBoundary')
  }

  // Keeps the browser's own menu away and sends the pointer's place together with the time under
  // it.
  function onContextMenu(event: MouseEvent): void {
    const { clientX, clientY } = event
    event.preventDefault()
    sendLocalCommand(
      'showContextMenu',
      clientX,
      clientY,
      calculator.getTimeFromRelativeX(clientX),
      'waveform',
    )
  }

  // The selection's handles give way to WordBoxOverlay while a word boundary is edited, so the two
  // don't compete for a press. A press on a selected word gives startDrag no drag if there is no
  // selection. The scrollbar lies outside the layers, so clicks on it don't bubble to onClick.
  return (
    <div ref={panel} className={styles.panel} style={style} data-testid="waveform-panel">
      {/* biome-ignore lint/a11y: keys reach all of this through commands */}
      <div
        className={styles.layers}
        style={{ bottom: scrollbarHeight }}
        onClick={onClick}
        onContextMenu={onContextMenu}
      >
        <WaveformTimeline
          calculator={calculator}
          selection={selection}
          selectionColor={selectionColor}
          onPointerDown={press => startDrag(press, () => pressRuler(view))}
        />
        <WaveformPlayhead x={view.playheadX} panelWidth={width} isInBackground={!!growingSilenceId} />
        <WordBoxContainer
          calculator={calculator}
          picture={picture}
          onSelectedWordPointerDown={press =>
            startDrag(
              press,
              place => selection && ignoreTremble(place, pressSelectedWords(view, place.x, selection)),
            )
          }
        />
        <div
          className={styles.sound}
          data-testid="waveform-sound"
          onPointerDown={press => startDrag(press, ({ x }) => pressWaveform(view, x, press.shiftKey))}
        >
          <WaveformSegments cache={cache} offsetX={offsetX} width={width} height={waveformHeight} />
          <WaveformUndeletePoints calculator={calculator} height={waveformHeight} />
        </div>
        {selection && (
          <SelectionOverlay
            calculator={calculator}
            selection={selection}
            hasHandles={!isEditingWordBoundary}
            onHandlePress={(press, anchor) => startDrag(press, () => pressSelectionHandle(view, anchor))}
          />
        )}
        {selection && <VolumeKeyframes view={view} selection={selection} height={waveformHeight} />}
        {selection && isEditingWordBoundary && (
          <WordBoxOverlay
            calculator={calculator}
            selection={selection}
            projectDuration={project.durationEditTime}
            onHandlePress={press => startDrag(press, ({ x }) => pressWordBoundary(view, x))}
          />
        )}
      </div>
      <WaveformScrollbar view={view} />
    </div>
  )
}
