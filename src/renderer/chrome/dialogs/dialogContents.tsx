import { useLayoutEffect, useRef } from 'react'
import {
  type DialogContainerState,
  type DialogType,
  type DropdownDialogOption,
  onCancelInputDialog,
  onCloseInputDialog,
} from '../../foundation/inWindowDialogs'
import { DropdownList, type DropdownOption } from '../Dropdown'
import { DarkTextInput } from './DarkTextInput'
import { ImportDialog, type ImportMode } from './ImportDialog'
import type { RenderDialogContent } from './InputDialog'
import { progressContent } from './progressContent'

/** A dialog of the default width without the space at its sides. */
const innerModalWidth = 400
/** Narrower than the list, so that it fits beside the dialog. */
const flyoutWidth = 200

interface TextFieldProps {
  label: string
  value: string
  onChange: (value: string) => void
}

function TextField({ label, value, onChange }: TextFieldProps) {
  const field = useRef<HTMLInputElement>(null)
  useLayoutEffect(() => field.current?.focus(), [])
  return (
    <DarkTextInput
      ref={field}
      aria-label={label}
      value={value}
      onFocus={event => event.currentTarget.select()}
      onChange={event => onChange(event.currentTarget.value)}
    />
  )
}

function toListOption(currentValue: string) {
  return ({ label, id, subOptions }: DropdownDialogOption): DropdownOption => ({
    label,
    id,
    isSelected: id === currentValue,
    subOptions: subOptions?.map(toListOption(currentValue)),
  })
}

/** What each kind of dialog draws between its subtitle and its buttons. */
export const dialogContents: Record<
  DialogType,
  (dialog: DialogContainerState) => RenderDialogContent | undefined
> = {
  info: () => undefined,
  input:
    ({ title }) =>
    (value, setValue) => <TextField label={title} value={value} onChange={setValue} />,
  dropdown: ({ title, dropdownOptions, maxDropdownHeight }) =>
    dropdownOptions &&
    ((value, setValue) => (
      <DropdownList
        options={dropdownOptions.map(toListOption(value))}
        onChange={setValue}
        width={innerModalWidth}
        openWidth={innerModalWidth}
        flyoutWidth={flyoutWidth}
        alignment="top-left"
        maxHeight={maxDropdownHeight}
        aria-label={title}
      />
    )),
  progress: () => (_value, _setValue, progressState) => progressContent(progressState),
  import: () => (value, setValue) => (
    <ImportDialog
      defaultImportOption={value as ImportMode}
      onImportOptionChange={setValue}
      onCancel={onCancelInputDialog}
      onImport={() => onCloseInputDialog(value, false)}
    />
  ),
}
