/*
 * Draws a time as text without rendering the component for each change. The draw function asks
 * timerCallback for the time, swaps it for the remaining time near a recording's limit, and writes
 * the result straight into two text nodes. React state holds just the warning, which changes the
 * title and the styling.
 */
import { memo, useCallback, useRef, useState } from 'react'
import type { Seconds } from '../../../engine/times'
import { classNames } from '../../foundation/screen/interfaceConstants'
import { Settings } from '../../foundation/settings/Settings'
import { strings } from '../../resources/strings'
import { useUiOptionsStore } from '../../stores/useUiOptionsStore'
import { useFrames } from '../controls/useFrames'
import styles from './PlaybackTimer.module.css'
import { getRemainingTime, timeMsTextFromTime, timeTextFromTime } from './timerTexts'

const texts = strings.timecode
const testClasses = classNames.testClasses.timerText

/** Where the playhead stands; while recording the length so far, and near the limit the time that is left. */
export const PlaybackTimer = memo(function PlaybackTimer({
  timerCallback,
}: {
  timerCallback: () => Seconds
}) {
  const isRecording = useUiOptionsStore(state => state.recordingState === 'started')
  const isPlaying = useUiOptionsStore(state => state.isPlaying)
  const [isWarning, setIsWarning] = useState(false)
  const big = useRef<HTMLDivElement>(null)
  const small = useRef<HTMLDivElement>(null)

  const draw = useCallback(() => {
    const time = timerCallback()
    const { recordingTimeLimitInSeconds: limit, recordingTimeRemainingLimitInSeconds: warningTime } = Settings
    // With a limit of 1800 s and a warning time of 30 s, 1770 s recorded shows 30 s left. Zero
    // left is still a time to show, so the result is compared with undefined and not tested for
    // truth.
    const remaining = isRecording ? getRemainingTime(time, limit, warningTime) : undefined
    setIsWarning(remaining !== undefined)
    write(big.current, timeTextFromTime(remaining ?? time))
    write(small.current, timeMsTextFromTime(remaining ?? time))
  }, [timerCallback, isRecording])
  // Whatever moves a resting playhead, a seek, an edit or another project, has the commands refreshed too.
  useFrames(draw, isPlaying || isRecording, 'refreshCommandStates')

  // The warning can outlast the recording until the next draw, so it counts only together with
  // isRecording.
  const state = isRecording ? `${styles.recording} ${isWarning ? styles.warning : ''}` : ''
  return (
    <div className={`${styles.timer} ${state}`} role="timer">
      {isRecording && isWarning && <div className={styles.title}>{texts.timeRemaining}</div>}
      <div ref={big} className={`${styles.big} ${testClasses.big}`}>
        {timeTextFromTime(0)}
      </div>
      <div ref={small} className={`${styles.small} ${testClasses.small}`}>
        {timeMsTextFromTime(0)}
      </div>
      <div className={styles.labels} aria-hidden={true}>
        <span>{texts.hourLabel}</span>
        <span>{texts.minuteLabel}</span>
        <span>{texts.secondLabel}</span>
      </div>
    </div>
  )
})

/**
 * The JSX gives these elements the constant text for 0, so a later render finds nothing to change
 * and leaves the written time alone. This needs the text node to be the first child; equal text
 * isn't written again.
 */
function write(element: Element | null, text: string): void {
  const node = element?.firstChild
  if (node && node.nodeValue !== text) node.nodeValue = text
}
