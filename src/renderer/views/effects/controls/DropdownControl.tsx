import { memo, useRef } from 'react'
import { DropdownList } from '../../../chrome/controls/dropdown/Dropdown'
import { getEffectConstant } from '../../../effects/effectParameterConstants'
import { accessibilityStrings } from '../../../resources/accessibility'
import { useParameterText, useSelectedEffect } from '../selectedEffect'
import { getControlTexts } from './ControlLabel'
import styles from './controls.module.css'

const { dropdownGroup, dropdownSelector } = accessibilityStrings.effectControls

/** A parameter of the selected effect that has a few values to choose from. */
export const DropdownControl = memo(function DropdownControl({ parameterName }: { parameterName: string }) {
  const { vstEditor, index, effectId } = useSelectedEffect()
  const text = useParameterText(parameterName)
  const row = useRef<HTMLFieldSetElement>(null)
  const options = getEffectConstant(effectId, parameterName, 'options')
  const selected = options.find(({ value }) => value === text) ?? options[0]
  const { label, tooltip } = getControlTexts(effectId, parameterName)

  // The column of controls scrolls, and would cut the list off.
  const revealList = () => row.current?.querySelector('[role=listbox]')?.scrollIntoView({ block: 'nearest' })
  return (
    <fieldset ref={row} className={styles.dropdownRow} aria-label={dropdownGroup(label, parameterName)}>
      {label}
      <DropdownList
        aria-label={dropdownSelector(label)}
        options={options.map(({ value, label }) => ({
          id: value,
          label,
          isSelected: value === selected.value,
        }))}
        tooltip={tooltip}
        width={176}
        openWidth={176}
        onIsOpenChange={revealList}
        onChange={value => vstEditor.setEffectParameterValue(index, parameterName, value)}
      />
    </fieldset>
  )
})
