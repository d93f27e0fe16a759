import { memo, useMemo, useState } from 'react'
import { NumberInput } from '../../../chrome/controls/NumberInput'
import { useProjectEditor, useProjectStore } from '../../../editor/useProjectStore'
import { gainMaxDb, gainMinDb, gainSliderStep } from '../../../foundation/constants'
import { accessibilityStrings } from '../../../resources/accessibility'
import { strings } from '../../../resources/strings'
import { useUiOptionsStore } from '../../../stores/useUiOptionsStore'
import { TypedStep } from '../../controls/TypedStep'
import { VUMeter } from '../../recording/meter/VUMeter'
import { LevelNumbers } from './LevelNumbers'
import { MaxPeak } from './MaxPeak'
import { OutputGainSlider } from './OutputGainSlider'
import styles from './OutputMeter.module.css'

const { recording, propertiesPanel } = accessibilityStrings

/** How loud it is behind the effects, and the gain that sets it. */
export const OutputMeter = memo(function OutputMeter() {
  const editor = useProjectEditor()
  const outputDb = useProjectStore(state => state.outputDb)
  const [typedStep] = useState(() => new TypedStep())
  return (
    <div className={styles.output}>
      <LevelNumbers />
      <div className={styles.channels}>
        <Channel channel={0} name={recording.leftChannelOutputLevel} />
        <Channel channel={1} name={recording.rightChannelOutputLevel} />
      </div>
      <OutputGainSlider />
      <MaxPeak />
      <NumberInput
        aria-label={propertiesPanel.outputGain}
        value={outputDb}
        min={gainMinDb}
        max={gainMaxDb}
        step={gainSliderStep}
        placeholder={strings.negativeInf}
        width={40}
        height={24}
        fontSize={12}
        borderRadius={4}
        onChange={decibels =>
          typedStep.change(editor.project, addToUndoStack =>
            editor.playback.setOutputDb(decibels, addToUndoStack),
          )
        }
        onBlur={() => typedStep.end()}
      />
    </div>
  )
})

function Channel({ channel, name }: { channel: number; name: string }) {
  const editor = useProjectEditor()
  const isPlaying = useUiOptionsStore(state => state.isPlaying)
  const levels = useMemo(
    () => ({
      getSamplingRms: () => editor.player.getRms(channel) || 0,
      getSamplingPeak: () => editor.player.getPeak(channel) || 0,
    }),
    [editor, channel],
  )
  return <VUMeter levels={isPlaying ? levels : null} direction="vertical" aria-label={name} />
}
