/*
 * Shows the waveform section when it is switched on and its toggle command is enabled, and sizes
 * it. A drag on the resizer sets the panel height in the store, and that height, less the header,
 * goes to WaveformPanel. A key for each project object makes React build a new panel when the
 * project changes.
 */
import { memo } from 'react'
import { useProject } from '../../editor/useProjectStore'
import { classNames } from '../../foundation/screen/interfaceConstants'
import { strings } from '../../resources/strings'
import { useCommandEnabledStates } from '../../stores/useCommandEnabledStates'
import { setPanelHeight, useWindowDimensions } from '../../stores/useWindowDimensions'
import { usePointerDrag } from '../controls/pointerDrag'
import styles from './WaveformContainer.module.css'
import { WaveformPanel } from './WaveformPanel'
import { ZoomSlider } from './ZoomSlider'

/**
 * Used both as the header's style and in the subtraction below, so that the two parts fill the
 * section: a height of 200 leaves 158, and one under 42 leaves 0.
 */
const waveformHeaderHeight = 42

/** The waveform editor below the script, while it is turned on and there is something to show. */
export const WaveformContainer = memo(function WaveformContainer() {
  const isOn = useWindowDimensions(state => state.showWaveformEditor)
  const canShow = useCommandEnabledStates(state => state.commandEnabledStates.toggleWaveform === 'enabled')
  return (
    <div className={`${styles.container} ${classNames.eventHandlingBoundary}`}>
      {isOn && canShow && <WaveformEditor />}
    </div>
  )
})

function WaveformEditor() {
  const project = useProject()
  const height = useWindowDimensions(state => state.panelHeights.waveform)
  const startDrag = usePointerDrag()
  // The height in the move function is the one at the press, so each move counts from there: from
  // 200, dragging up from y 500 to 460 gives 240.
  return (
    <section aria-label={strings.waveformEditorHeader}>
      <div
        className={styles.resizer}
        onPointerDown={press =>
          startDrag(press, from => ({
            move: ({ y }) => setPanelHeight(Math.round(height + from.y - y), 'waveform'),
            end() {},
          }))
        }
      />
      <WaveformHeader />
      {/* Another project may have another sample rate, and no drag may go on in it. */}
      <WaveformPanel key={getKey(project)} height={Math.max(0, height - waveformHeaderHeight)} />
    </section>
  )
}

const WaveformHeader = () => (
  <div className={styles.header} style={{ height: waveformHeaderHeight }}>
    <ZoomSlider />
    <span className={classNames.testClasses.waveformPanel.header}>{strings.waveformEditorHeader}</span>
  </div>
)

/**
 * Held weakly, so that this map doesn't keep a project in memory. The same object gets the same
 * key each time, which keeps the panel mounted across renders.
 */
const keys = new WeakMap<object, string>()

function getKey(project: object): string | undefined {
  if (!keys.has(project)) keys.set(project, crypto.randomUUID())
  return keys.get(project)
}
