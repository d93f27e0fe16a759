import type { CSSProperties } from 'react'
import { roundToNDecimals } from '../../foundation/values/numeric'
import { accessibilityStrings } from '../../resources/accessibility'
import styles from './HorizontalSliderWithNumericControl.module.css'
import { NumberInput } from './NumberInput'

interface HorizontalSliderWithNumericControlProps {
  min: number
  max: number
  value: number
  onChange: (value: number) => void
  activeStartColor: string
  activeEndColor: string
  /** With a step the value is set by the slider only. */
  step?: number
  precisionLevel?: number
  disabled?: boolean
  aria: { 'aria-label': string; 'aria-valuetext'?: string }
}

const defaultPrecisionLevel = 2

/** A slider with its value in a number field beside it. */
export function HorizontalSliderWithNumericControl({
  min,
  max,
  value,
  onChange,
  activeStartColor,
  activeEndColor,
  step,
  precisionLevel = defaultPrecisionLevel,
  disabled = false,
  aria,
}: HorizontalSliderWithNumericControlProps) {
  const sliderStep = step ?? 10 ** -precisionLevel
  const colors = {
    '--slider-start': activeStartColor,
    '--slider-end': activeEndColor,
    '--slider-fraction': (value - min) / (max - min),
  } as CSSProperties
  return (
    <div
      className={`${styles.control} ${disabled ? styles.disabled : ''}`}
      role={accessibilityStrings.roles.group}
      {...aria}
    >
      <input
        type="range"
        className={styles.slider}
        style={colors}
        min={min}
        max={max}
        step={sliderStep}
        value={value}
        disabled={disabled}
        aria-label={aria['aria-label']}
        aria-valuemin={min}
        aria-valuemax={max}
        aria-valuenow={value}
        aria-valuetext={aria['aria-valuetext'] ?? String(value)}
        onChange={event => onChange(roundToNDecimals(event.currentTarget.valueAsNumber, precisionLevel))}
      />
      <NumberInput
        value={value}
        onChange={onChange}
        min={min}
        max={max}
        step={sliderStep}
        precisionLevel={precisionLevel}
        disabled={disabled || step !== undefined}
        aria-label={`${aria['aria-label']} value`}
        width={40}
        height={32}
        fontSize={16}
      />
    </div>
  )
}
