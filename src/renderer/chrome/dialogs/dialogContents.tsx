import { type ReactNode, useLayoutEffect, useRef } from 'react'
import {
  type DialogContainerState,
  type DialogType,
  type DropdownDialogOption,
  onCancelInputDialog,
  onCloseInputDialog,
} from '../../foundation/dialogs/inWindowDialogs'
import type { ProgressState } from '../../stores/useUiOptionsStore'
import { DropdownList, type DropdownOption } from '../controls/dropdown/Dropdown'
import { ProgressTrack } from '../progress/ProgressTrack'
import { timeRemaining } from '../progress/timeRemaining'
import { DarkTextInput } from './DarkTextInput'
import { ImportDialog, type ImportMode } from './ImportDialog'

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
  /** The window may be left, and come back to, in the middle of a word. */
  const isWindowLeft = useRef(false)
  useLayoutEffect(() => field.current?.focus(), [])
  return (
    <DarkTextInput
      ref={field}
      aria-label={label}
      value={value}
      onFocus={event => isWindowLeft.current || event.currentTarget.select()}
      onBlur={({ target }) => {
        isWindowLeft.current = target === document.activeElement
      }}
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

interface DialogContentProps {
  dialog: DialogContainerState
  /** What the dialog would complete with now. */
  value: string
  setValue: (value: string) => void
  progressState: ProgressState
}

/** What each kind of dialog draws between its subtitle and its buttons. */
export const dialogContents: Partial<Record<DialogType, (props: DialogContentProps) => ReactNode>> = {
  input: ({ dialog, value, setValue }) => (
    <TextField label={dialog.title} value={value} onChange={setValue} />
  ),
  dropdown: ({ dialog: { title, dropdownOptions, maxDropdownHeight }, value, setValue }) =>
    dropdownOptions && (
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
    ),
  // Its time remaining changes only when the work reports progress.
  progress: ({ dialog, progressState }) => (
    <div>
      <ProgressTrack value={progressState.value} aria-label={dialog.title} />
      {timeRemaining(Date.now(), progressState.estimatedFinish)}
    </div>
  ),
  import: ({ value, setValue }) => (
    <ImportDialog
      defaultImportOption={value as ImportMode}
      onImportOptionChange={setValue}
      onCancel={onCancelInputDialog}
      onImport={() => onCloseInputDialog(value, false)}
    />
  ),
}
