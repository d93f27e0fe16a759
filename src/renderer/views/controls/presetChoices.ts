// What the preset dropdown lists, and what it asks before it changes a preset.
import type { DropdownOption } from '../../chrome/controls/dropdown/Dropdown'
import { showInputDialog } from '../../foundation/dialogs/inWindowDialogs'
import { showMessageBox } from '../../foundation/dialogs/nativeDialogs'
import { strings } from '../../resources/strings'

const texts = strings.presetControl

interface PresetEntry {
  id: string
  label: string
}

export interface PresetChoices {
  factoryPresets: readonly PresetEntry[]
  userPresets: readonly PresetEntry[]
  otherPresets?: readonly PresetEntry[]
  /** "" for none. */
  selectedPresetId: string
  disableSave?: boolean
  hasSelectedEffect?: boolean
}

export function getPresetOptions(choices: PresetChoices): DropdownOption[] {
  const {
    factoryPresets,
    userPresets,
    otherPresets = [],
    selectedPresetId,
    hasSelectedEffect = true,
  } = choices
  const toOption = ({ id, label }: PresetEntry) => ({ id, label, isSelected: id === selectedPresetId })
  const toSection = (id: 'userPresets' | 'otherPresets', entries: readonly PresetEntry[]) =>
    entries.length > 0
      ? [{ id, label: texts[id], isSectionStart: true, subOptions: entries.map(toOption) }]
      : []
  const isFixed = [...factoryPresets, ...otherPresets].some(({ id }) => id === selectedPresetId)
  return [
    ...factoryPresets.map(toOption),
    ...toSection('userPresets', userPresets),
    ...toSection('otherPresets', otherPresets),
    { id: 'save', label: texts.save, isSectionStart: true, disabled: choices.disableSave },
    { id: 'setDefault', label: texts.setDefault, disabled: !hasSelectedEffect || !selectedPresetId },
    { id: 'delete', label: texts.delete, disabled: isFixed || !selectedPresetId },
  ]
}

export function getPresetTitle(choices: PresetChoices): string {
  const {
    factoryPresets,
    userPresets,
    otherPresets = [],
    selectedPresetId,
    hasSelectedEffect = true,
  } = choices
  if (!selectedPresetId && !hasSelectedEffect) return texts.emptyPreset
  const selected = [...factoryPresets, ...userPresets, ...otherPresets].find(
    ({ id }) => id === selectedPresetId,
  )
  return selected?.label ?? texts.defaultPreset
}

export const askForPresetName = (userPresets: readonly PresetEntry[]) =>
  askForName(texts.wordTitle, userPresets, name =>
    confirm(texts.overwriteTitle, texts.overwriteMessage(name)),
  )

/** Asks until the name is new or its preset may be replaced. Nothing when the user gives up. */
export async function askForName(
  title: string,
  taken: readonly PresetEntry[],
  mayReplace: (name: string) => Promise<boolean>,
) {
  for (;;) {
    const answer = await showInputDialog(title)
    if (answer.isErr()) return undefined
    const name = answer.value.trim()
    if (!name) continue
    const overwriteId = taken.find(({ label }) => label === name)?.id
    if (!overwriteId || (await mayReplace(name))) {
      return { name, overwriteId }
    }
  }
}

export const confirmDeletingPreset = () => confirm(texts.deleteTitle, texts.deleteLabel)

export async function confirm(title: string, message: string): Promise<boolean> {
  const buttons = [strings.cancel, strings.ok]
  const { response } = await showMessageBox({ title, message, buttons, defaultId: 0, cancelId: 0 })
  return buttons[response] === strings.ok
}
