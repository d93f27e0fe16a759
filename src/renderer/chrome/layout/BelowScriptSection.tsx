import { memo } from 'react'
import { useUiOptionsStore } from '../../stores/useUiOptionsStore'
import { useWindowDimensions } from '../../stores/useWindowDimensions'
import { SceneBarContainer } from '../../views/sceneBar/SceneBarContainer'
import { ControlPanel } from '../../views/transport/ControlPanel'
import { WaveformContainer } from '../../views/waveform/WaveformContainer'

/** The lower part of the window, which is as high as its panels. */
export const BelowScriptSection = memo(function BelowScriptSection({
  timerCallback,
}: {
  timerCallback: () => number
}) {
  const isScripting = useUiOptionsStore(state => state.scriptingMode)
  const showSceneBar = useWindowDimensions(state => state.showSceneBar)
  const isRecording = useUiOptionsStore(state => state.recordingState !== 'stopped')
  return (
    <div>
      {/* An edit would move the place of the recording, and cut its undo step in two. */}
      <div inert={isRecording}>
        {!isScripting && <WaveformContainer />}
        {!isScripting && showSceneBar && <SceneBarContainer />}
      </div>
      <ControlPanel timerCallback={timerCallback} />
    </div>
  )
})
