import { type KeyboardEvent, memo } from 'react'
import { useProjectEditor, useProjectStore } from '../../../editor/useProjectStore'
import { outputMeterDbTicks } from '../../../foundation/constants'
import { accessibilityStrings } from '../../../resources/accessibility'
import { useResetClick } from '../../controls/useResetClick'
import styles from './InputGainSlider.module.css'
import { gainSliderRange, getGainSliderDb, getGainSliderValue, minDbTick, stepGain } from './meterScales'

const names = accessibilityStrings.gainSlider
const directions: Record<string, 1 | -1 | undefined> = {
  ArrowRight: 1,
  ArrowUp: 1,
  ArrowLeft: -1,
  ArrowDown: -1,
}

/** Only its thumb shows: the meter below is its track. */
export const InputGainSlider = memo(function InputGainSlider() {
  const { microphone } = useProjectEditor()
  const inputDb = useProjectStore(state => state.inputDb)
  const onResetClick = useResetClick(() => microphone.setInputDb(0))
  const text = inputDb.toFixed(1)

  // The slider's own steps are equally long, which on this scale aren't equally loud.
  function onKeyDown(event: KeyboardEvent) {
    const direction = directions[event.key]
    if (!direction) return
    event.preventDefault()
    event.stopPropagation()
    microphone.setInputDb(stepGain(inputDb, direction))
  }

  return (
    // biome-ignore lint/a11y/useSemanticElements: no form holds it.
    <div className={styles.layer} role="group" aria-label={names.inputGroup}>
      <input
        type="range"
        {...gainSliderRange}
        step="any"
        value={getGainSliderValue(inputDb)}
        aria-label={names.inputLabel(text)}
        aria-valuetext={names.valueText(text)}
        aria-valuemin={minDbTick}
        aria-valuemax={outputMeterDbTicks.at(-1)}
        aria-valuenow={Math.max(inputDb, minDbTick)}
        onChange={event => microphone.setInputDb(getGainSliderDb(event.target.valueAsNumber))}
        onKeyDown={onKeyDown}
        onClick={onResetClick}
        // While it has the keyboard, Space wouldn't play.
        onPointerUp={event => event.currentTarget.blur()}
      />
    </div>
  )
})
