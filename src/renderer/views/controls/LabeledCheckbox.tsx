import { useId } from 'react'
import { StyledCheckbox, type StyledCheckboxProps } from '../../chrome/controls/StyledCheckbox'
import { palette } from '../../resources/palette'
import styles from './LabeledCheckbox.module.css'

interface LabeledCheckboxProps extends Pick<StyledCheckboxProps, 'checkedColor' | 'checkmarkColor'> {
  label: string
  isChecked: boolean
  onChange: (isChecked: boolean) => void
}

const { backgroundColor, borderColor } = palette.createPanel.filterPanel.checkBox

export function LabeledCheckbox({ label, isChecked, onChange, ...colors }: LabeledCheckboxProps) {
  const id = useId()
  return (
    <span className={styles.choice}>
      <StyledCheckbox
        sharedId={id}
        isChecked={isChecked}
        onChange={() => onChange(!isChecked)}
        backgroundColor={backgroundColor}
        borderColor={borderColor}
        {...colors}
      />
      <label htmlFor={id}>{label}</label>
    </span>
  )
}
