import { memo, useMemo } from 'react'
import { useProjectEditor } from '../../../editor/useProjectStore'
import { getOscillatingValue } from '../../../foundation/media/levels'
import { accessibilityStrings } from '../../../resources/accessibility'
import { strings } from '../../../resources/strings'
import { useFeatureSwitchStore } from '../../../stores/useFeatureSwitchStore'
import { useSettingsStore } from '../../../stores/useSettingsStore'
import { useUiOptionsStore } from '../../../stores/useUiOptionsStore'
import { chooseMeterSource } from './chooseMeterSource'
import styles from './HorizontalVolumeMeter.module.css'
import { InputGainSlider } from './InputGainSlider'
import type { LevelSource } from './useDbAnimation'
import { VolumeMeterOptionsDropdown } from './VolumeMeterOptionsDropdown'
import { VUMeter } from './VUMeter'

const getDebugSamplingPeak = () => getOscillatingValue(0, 1)
const getDebugSamplingRms = () => getOscillatingValue(0, 0.8)
const debugLevels: LevelSource = {
  getSamplingPeak: getDebugSamplingPeak,
  getSamplingRms: getDebugSamplingRms,
}

/** The level of the microphone or of playback, with the microphone's gain over it. */
export const HorizontalVolumeMeter = memo(function HorizontalVolumeMeter() {
  const editor = useProjectEditor()
  const { source, showsGain } = chooseMeterSource(
    useSettingsStore(state => state.volumeMeterBehavior),
    useUiOptionsStore(state => state.recordingState === 'started'),
    useUiOptionsStore(state => state.isPlaying),
  )
  const isDebugging = useFeatureSwitchStore(switches => switches.debugVolumeMeter)
  const levels = useMemo(() => {
    if (isDebugging) return debugLevels
    if (source !== 'output') return source && editor.microphone
    return {
      getSamplingPeak: () => editor.player.getPeak(0) || 0,
      getSamplingRms: () => editor.player.getRms(0) || 0,
    }
  }, [editor, source, isDebugging])

  return (
    <div className={styles.meter}>
      <div className={styles.tray} title={strings.tooltips.audioRecordingMeter}>
        <VUMeter levels={levels} aria-label={accessibilityStrings.recording.channelInputLevel(1)} />
        {showsGain && <InputGainSlider />}
      </div>
      <VolumeMeterOptionsDropdown />
    </div>
  )
})
