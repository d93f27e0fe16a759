/*
 * Turns the label tables of the string resources into dropdown options, in the tables' own order.
 */
import type { DropdownOption } from '../../../chrome/controls/dropdown/Dropdown'
import { strings } from '../../../resources/strings'

export const listOptions = (labels: Record<string, string>, selected: string): DropdownOption[] =>
  Object.entries(labels).map(([id, label]) => ({ id, label, isSelected: id === selected }))

/** Each category as a heading, with its types beneath. */
export function listTypes(selected: string): DropdownOption[] {
  const { typeCategories, types } = strings.generateScript
  // Every category id must also be a key of `types`: the cast hides a missing one from the
  // compiler, and `Object.entries` would throw on it.
  return Object.entries(typeCategories).flatMap(([id, label]) => [
    { id, label, headerStyle: 'plain', isSectionStart: true },
    ...listOptions(types[id as keyof typeof types], selected),
  ])
}
