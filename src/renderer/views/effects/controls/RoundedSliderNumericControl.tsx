import { memo, useState } from 'react'
import { effectParameters } from '../../../../engine/effects'
import { NumberInput } from '../../../chrome/controls/NumberInput'
import { useProject } from '../../../editor/useProjectStore'
import { getEffectConstant } from '../../../effects/effectParameterConstants'
import { roundToNDecimals } from '../../../foundation/values/numeric'
import { propertiesPanelStrings } from '../../../resources/effectTexts'
import { DragBatch } from '../../controls/DragBatch'
import { TypedStep } from '../../controls/TypedStep'
import { getEffectLook } from '../effectLook'
import { useParameterText, useSelectedEffect } from '../selectedEffect'
import { ControlLabel, getControlTexts } from './ControlLabel'
import styles from './controls.module.css'
import { getParameterRange, getProcessingScale, writeShownValue } from './dialValues'
import { RoundedSlider } from './RoundedSlider'

interface RoundedSliderNumericControlProps {
  parameterName: string
  /** Shows the share of the value that "Processing" lets through. */
  scaleToProcessing?: boolean
  useLargeSize?: boolean
}

const smallField = { fontSize: 13, width: 40, height: 24 }
const largeField = { fontSize: 16, width: 58, height: 28 }

/** A number of the selected effect: a dial with a field in it. */
export const RoundedSliderNumericControl = memo(function RoundedSliderNumericControl({
  parameterName,
  scaleToProcessing = false,
  useLargeSize = false,
}: RoundedSliderNumericControlProps) {
  const project = useProject()
  const [typedStep] = useState(() => new TypedStep())
  const effect = useSelectedEffect()
  const stored = Number(useParameterText(parameterName))
  const processing = useParameterText(effectParameters.processing)

  const { vstEditor, index, effectId } = effect
  const texts = getControlTexts(effectId, parameterName)
  const { min, max } = getParameterRange(effect, parameterName)
  const scale = scaleToProcessing ? getProcessingScale(effect, processing) : 1
  const snaps = getEffectConstant(effectId, parameterName, 'snapToWholeNumbers', false)
  const decimals = snaps ? 0 : 2

  const write = (shown: number, addToUndoStack?: boolean) =>
    writeShownValue(effect, parameterName, shown, scale, addToUndoStack)
  const beginDrag = () => {
    const batch = new DragBatch(project)
    return {
      change: (shown: number) => batch.update(() => write(shown), false),
      end: () => batch.close(false),
    }
  }

  return (
    <div
      className={`${styles.tile} ${useLargeSize ? styles.large : ''}`}
      title={scale === 0 ? propertiesPanelStrings.disabledSliderTooltip : undefined}
    >
      <div className={styles.control} inert={scale === 0}>
        <RoundedSlider
          value={stored * scale}
          min={min}
          max={max}
          snapToWholeNumbers={snaps}
          redTrackValue={scaleToProcessing ? stored : undefined}
          colors={getEffectLook(effectId).accentColors}
          tooltip={texts.tooltip}
          useLargeSize={useLargeSize}
          onChangeStart={beginDrag}
          reset={() => vstEditor.resetParameter(index, effectId, parameterName)}
        />
        <NumberInput
          aria-label={texts.name}
          value={stored * scale}
          min={roundToNDecimals(min * scale, decimals)}
          max={roundToNDecimals(max * scale, decimals)}
          precisionLevel={decimals}
          step={snaps ? 1 : 0.1}
          borderRadius={4}
          {...(useLargeSize ? largeField : smallField)}
          onChange={shown => typedStep.change(project, addToUndoStack => write(shown, addToUndoStack))}
          onBlur={() => typedStep.end()}
        />
      </div>
      <ControlLabel label={texts.label} subLabel={texts.subLabel} />
    </div>
  )
})
