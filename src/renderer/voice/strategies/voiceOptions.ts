import type { DropdownOption } from '../../chrome/controls/dropdown/DropdownListItem'

export type VoiceOptions = Readonly<Record<string, number | boolean | string>>

/** In the order in which editors show them. */
export type VoiceOptionsSchema = Readonly<Record<string, VoiceOptionField>>
export type VoiceOptionField = NumericField | BooleanField | SelectField

export interface NumericField {
  readonly label: string
  readonly type: 'numeric'
  readonly min: number
  readonly max: number
  /** The decimals that an edited value is rounded to. */
  readonly precision: number
  /** With it the value moves only in these steps, and can't be typed. */
  readonly step?: number
  readonly default: number
  readonly tooltip?: string
  readonly activeStartColor?: string
  readonly activeEndColor?: string
}

export interface BooleanField {
  readonly label: string
  readonly type: 'boolean'
  readonly default: boolean
  readonly tooltip?: string
}

interface SelectField {
  readonly label: string
  readonly type: 'select'
  readonly options: readonly string[]
  readonly default: string
}

/** Exactly the schema's keys. No value is checked or brought into its range. */
export const getDefaultsForSchema = (options: VoiceOptions, schema: VoiceOptionsSchema): VoiceOptions =>
  Object.fromEntries(
    Object.entries(schema).map(([key, field]) => [key, key in options ? options[key] : field.default]),
  )

export const areOptionsEqual = (a: VoiceOptions, b: VoiceOptions) =>
  Object.keys({ ...a, ...b }).every(key => a[key] === b[key])

export const toSliderColors = ({ start, end }: { start: string; end: string }) => ({
  activeStartColor: start,
  activeEndColor: end,
})

export const createDropdownOption = (label: string, isSelected: boolean): DropdownOption => ({
  id: label,
  label,
  disabled: false,
  isSectionStart: false,
  isSelected,
})
