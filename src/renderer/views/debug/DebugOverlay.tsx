import { useEffect, useState } from 'react'
import { useProject } from '../../editor/useProjectStore'
import { zIndex } from '../../foundation/screen/interfaceConstants'
import { useSettingsStore } from '../../stores/useSettingsStore'
import { useUiOptionsStore } from '../../stores/useUiOptionsStore'
import styles from './DebugOverlay.module.css'
import { FrameRateTracker } from './FrameRateTracker'
import { getOverlayRows } from './overlayRows'

const dataPollingInterval = 1000

const overlayMap = {
  topLeft: { top: 50, left: 0 },
  topRight: { top: 50, right: 16 },
  bottomLeft: { bottom: 64, left: 0 },
  bottomRight: { bottom: 64, right: 16 },
}

/** The editor's inner state, in a corner of the window. While it is off, it listens to nothing else. */
export const DebugOverlay = () => (useSettingsStore(settings => settings.showDebugOverlay) ? <Rows /> : null)

function Rows() {
  const settings = useSettingsStore()
  const project = useProject()
  const scriptingCursorPosition = useUiOptionsStore(state => state.scriptingCursorPosition)
  const scriptingSelection = useUiOptionsStore(state => state.scriptingSelection)
  // A new record each time, so that the project is read again also where the rate has stayed.
  const [poll, setPoll] = useState({ framesPerSecond: Number.NaN })

  useEffect(() => {
    const tracker = new FrameRateTracker()
    tracker.start()
    const timer = setInterval(
      () => setPoll({ framesPerSecond: tracker.getCurrentFps() }),
      dataPollingInterval,
    )
    return () => {
      clearInterval(timer)
      tracker.stop()
    }
  }, [])

  const rows = getOverlayRows(
    settings,
    project,
    { scriptingCursorPosition, scriptingSelection },
    poll.framesPerSecond,
  )
  return (
    <div
      className={styles.overlay}
      style={{ zIndex: zIndex.debugOverlay, ...overlayMap[settings.debugOverlayPosition] }}
    >
      {rows.join('\n')}
    </div>
  )
}
