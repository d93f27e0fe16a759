import { useEffect, useState } from 'react'
import { useProjectEditor } from '../../editor/useProjectStore'
import { zIndex } from '../../foundation/screen/interfaceConstants'
import { strings } from '../../resources/strings'
import { useUiOptionsStore } from '../../stores/useUiOptionsStore'
import { Spinner } from '../../stylekit/Spinner'
import styles from './RecordingCountdown.module.css'

const countdownLength = 3
const millisecondsPerFrameFor60FPS = 16

/** Covers the window between the command and the first sample. */
export function RecordingCountdown() {
  const state = useUiOptionsStore(({ recordingState }) => recordingState)
  if (state !== 'starting' && state !== 'countingDownToStart') return null
  return (
    <div className={styles.overlay} style={{ zIndex: zIndex.recordingCountdown }}>
      <div className={styles.box} role="status">
        {state === 'starting' ? (
          <>
            <Spinner themeName="dusk" />
            {strings.initializingRecorder}
          </>
        ) : (
          <Count />
        )}
      </div>
    </div>
  )
}

/** It follows the clock, so a late timer doesn't stretch it. */
function Count() {
  const editor = useProjectEditor()
  const [remaining, setRemaining] = useState(countdownLength)
  useEffect(() => {
    const start = performance.now()
    const timer = setInterval(() => {
      const seconds = countdownLength - Math.floor((performance.now() - start) / 1000)
      if (seconds > 0) setRemaining(seconds)
      else editor.recording.onRecordingCountdownComplete()
    }, millisecondsPerFrameFor60FPS)
    return () => clearInterval(timer)
  }, [editor])
  return <span className={styles.digit}>{remaining}</span>
}
