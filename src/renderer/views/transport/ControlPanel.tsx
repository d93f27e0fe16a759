/*
 * Lays out the control panel in three groups: panel toggles and the timer on the left, recording
 * and playback in the middle, the volume meter and two more toggles on the right. Little passes
 * through here: the timer gets its callback, and the play mode control learns of scripting mode.
 */
import { memo } from 'react'
import type { Seconds } from '../../../engine/times'
import { classNames } from '../../foundation/screen/interfaceConstants'
import { useUiOptionsStore } from '../../stores/useUiOptionsStore'
import { HorizontalVolumeMeter } from '../recording/meter/HorizontalVolumeMeter'
import { RecordButton } from '../recording/RecordButton'
import styles from './ControlPanel.module.css'
import { PlaybackTimer } from './PlaybackTimer'
import { PlayModeDropdown } from './PlayModeDropdown'
import { PanelsButtonContainer, PropertiesPanelButton, VideoPreviewButton } from './panelToggles'
import { ScriptingDoneOverlay } from './ScriptingDoneOverlay'
import { JumpEndButton, JumpStartButton, PlayPauseButton } from './transportButtons'

/**
 * A callback that is new on each render of the parent defeats the memo and makes the timer rebuild
 * its drawing function.
 */
interface ControlPanelProps {
  /** The time to show. */
  timerCallback: () => Seconds
}

/** The bar at the bottom of the window. */
export const ControlPanel = memo(function ControlPanel({ timerCallback }: ControlPanelProps) {
  // Scripting mode both brings up the tab that ends it and disables the choice of play mode.
  const scriptingMode = useUiOptionsStore(state => state.scriptingMode)
  return (
    <div className={`${styles.panel} ${classNames.eventHandlingBoundary}`}>
      {scriptingMode && <ScriptingDoneOverlay />}
      <div className={styles.left}>
        <PanelsButtonContainer />
        <PlaybackTimer timerCallback={timerCallback} />
      </div>
      <div className={styles.middle}>
        <RecordButton />
        <JumpStartButton />
        <PlayPauseButton />
        <JumpEndButton />
        <PlayModeDropdown isDisabled={scriptingMode} />
      </div>
      <div className={styles.right}>
        <HorizontalVolumeMeter />
        <VideoPreviewButton />
        <PropertiesPanelButton />
      </div>
    </div>
  )
})
