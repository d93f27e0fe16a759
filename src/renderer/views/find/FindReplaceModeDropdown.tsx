import { DropdownList } from '../../chrome/controls/dropdown/Dropdown'
import type { FindMode } from '../../editor/selection/resultGroups'
import { Settings } from '../../foundation/settings/Settings'
import { strings } from '../../resources/strings'
import { useSettingsStore } from '../../stores/useSettingsStore'

const texts = strings.find
const labels: Record<FindMode, string> = {
  find: texts.findDropDownOption,
  replace: texts.findAndReplaceDropDownOption,
  hesitations: texts.findHesitationsDropDownOption,
  pauses: texts.findPausesDropDownOption,
  repeats: texts.findRepeatsDropDownOptions,
}

const getListOptions = (mode: FindMode, isAutoPreview: boolean) => [
  ...Object.entries(labels).map(([id, label]) => ({ id, label, isSelected: id === mode })),
  { id: 'autoplay', label: texts.autoPreviewDropDownOption, isSectionStart: true, isSelected: isAutoPreview },
]

export function FindReplaceModeDropdown({
  mode,
  onChange,
}: {
  mode: FindMode
  onChange: (mode: FindMode) => void
}) {
  const isAutoPreview = useSettingsStore(state => state.autoPreviewFindResults)
  const choose = (id: string) => {
    if (id === 'autoplay') Settings.autoPreviewFindResults = !isAutoPreview
    else onChange(id as FindMode)
  }
  return (
    <DropdownList
      options={getListOptions(mode, isAutoPreview)}
      selectedTitle={labels[mode]}
      buttonType="transparent"
      bordered={true}
      width={150}
      openWidth={200}
      onChange={choose}
    />
  )
}
