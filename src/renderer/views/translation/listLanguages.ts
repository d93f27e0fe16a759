import type { DropdownOption } from '../../chrome/controls/dropdown/Dropdown'
import { translationLanguageCodes } from '../../resources/languages'
import { strings } from '../../resources/strings'

/** The languages in which scripts are written and into which they are translated, as the rows of a list. */
export const listLanguages = (selected: string): DropdownOption[] =>
  Object.values(translationLanguageCodes).map(id => ({
    id,
    label: strings.translation.translateTabLabels[id],
    isSelected: id === selected,
  }))
