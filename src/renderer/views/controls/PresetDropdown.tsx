import { DropdownList } from '../../chrome/controls/dropdown/Dropdown'
import { propertiesPanelStrings } from '../../resources/effectTexts'
import {
  askForPresetName,
  confirmDeletingPreset,
  getPresetOptions,
  getPresetTitle,
  type PresetChoices,
} from './presetChoices'

export interface PresetDropdownProps extends PresetChoices {
  /** Whether the current values are still those of the selected preset. */
  presetIsSet: boolean
  isDisabled?: boolean
  width?: number
  setPresetCallback: (id: string) => unknown
  savePresetCallback: (name: string, overwriteId?: string) => void
  deletePresetCallback: () => void
  setPresetAsDefaultCallback: () => void
}

const isSection = (id: string) => id === 'userPresets' || id === 'otherPresets'

/** The picker for presets of any kind. Its owner knows what they hold. */
export function PresetDropdown(props: PresetDropdownProps) {
  const choose = async (id: string) => {
    if (id === 'save') {
      const answer = await askForPresetName(props.userPresets)
      if (answer) props.savePresetCallback(answer.name, answer.overwriteId)
    } else if (id === 'delete') {
      if (await confirmDeletingPreset()) props.deletePresetCallback()
    } else if (id === 'setDefault') props.setPresetAsDefaultCallback()
    else if (!isSection(id)) await props.setPresetCallback(id)
  }
  return (
    <DropdownList
      aria-label={propertiesPanelStrings.presetLabel}
      options={getPresetOptions(props)}
      selectedTitle={getPresetTitle(props)}
      italicizeSelection={!props.presetIsSet}
      isDisabled={props.isDisabled}
      width={props.width}
      openWidth={200}
      onChange={choose}
      onSelectShouldClose={id => !isSection(id)}
    />
  )
}
