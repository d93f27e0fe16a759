import { memo } from 'react'
import { ToggleSwitch } from '../../../chrome/controls/ToggleSwitch'
import { getEffectLook } from '../effectLook'
import { useParameterText, useSelectedEffect } from '../selectedEffect'
import { ControlLabel, getControlTexts } from './ControlLabel'
import styles from './controls.module.css'

/** A parameter of the selected effect that is on or off. */
export const ToggleSwitchControl = memo(function ToggleSwitchControl({
  parameterName,
}: {
  parameterName: string
}) {
  const { vstEditor, index, effectId } = useSelectedEffect()
  const [offText, onText] = [0, 1].map(end =>
    vstEditor.convertNormalizedToStringValue(index, parameterName, end),
  )
  const isOn = useParameterText(parameterName) === onText
  const { label, subLabel, tooltip, name } = getControlTexts(effectId, parameterName)
  const { start, end } = getEffectLook(effectId).accentColors
  return (
    <fieldset className={styles.tile} aria-label={name}>
      <div className={styles.control}>
        <ToggleSwitch
          isChecked={isOn}
          backgroundColorOnStart={start}
          backgroundColorOnEnd={end}
          tooltip={tooltip}
          ariaLabel={name}
          onChange={() => vstEditor.setEffectParameterValue(index, parameterName, isOn ? offText : onText)}
        />
      </div>
      <ControlLabel label={label} subLabel={subLabel} />
    </fieldset>
  )
})
