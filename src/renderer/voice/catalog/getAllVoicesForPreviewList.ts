/*
 * Builds dropdown rows by running the voices of both providers through the list's default filter
 * for one language, then placing each group under a disabled heading. The headings stay even when
 * their group is empty.
 */
import type { DropdownOption } from '../../chrome/controls/dropdown/DropdownListItem'
import { strings } from '../../resources/strings'
import type { TtsVoiceSummary } from '../lists/TtsVoiceSummary'
import { createDropdownOption } from '../strategies/voiceOptions'
import { filterVoices, getDefaultFilterValues } from './filterVoices'

/** Both providers' voices of one language as the rows of a dropdown, each group under its heading. */
export function getAllVoicesForPreviewList(
  selectedVoiceId: string | null | undefined,
  language: string,
  microsoftVoices: readonly TtsVoiceSummary[],
  elevenLabsVoices: readonly TtsVoiceSummary[],
): DropdownOption[] {
  const { premiumVoicesSectionTitle, defaultVoicesSectionTitle } = strings.generateAudio
  // The order of joining doesn't mix the groups, as the filter separates them by provider. Its
  // custom group isn't used, so a custom voice passed in gets no row.
  const listed = filterVoices([...elevenLabsVoices, ...microsoftVoices], getDefaultFilterValues(language), '')
  const heading = (id: string, label: string) => ({
    id,
    label,
    isSectionStart: true,
    disabled: true,
    isSelected: false,
  })
  const toOption = ({ id, metadata }: TtsVoiceSummary) => ({
    ...createDropdownOption(metadata.displayName, id === selectedVoiceId),
    id,
  })
  return [
    heading('premiumVoiceLabel', premiumVoicesSectionTitle),
    ...listed.elevenlabs.map(toOption),
    heading('defaultVoiceLabel', defaultVoicesSectionTitle),
    ...listed.microsoft.map(toOption),
  ]
}
