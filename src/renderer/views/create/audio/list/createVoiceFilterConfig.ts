/*
 * Describes the filter flyout for voices as data: which sections it has, their choices and their
 * defaults. Gender, category and age are fixed and built once when the module loads. Language and
 * accent depend on the voices at hand and are built on each call, the accents for the language
 * currently filtered by.
 */
import {
  createCheckboxFilter,
  createDropdownFilter,
  createRadioFilter,
  type FilterConfig,
} from '../../../../chrome/controls/filter/filters'
import { strings } from '../../../../resources/strings'
import {
  anyValue,
  cleanAccentDisplayName,
  getUniqueAccentsForLanguage,
  getUniqueBaseLanguagesFromVoices,
} from '../../../../voice/catalog/filterVoices'
import type { TtsVoiceSummary } from '../../../../voice/lists/TtsVoiceSummary'

/**
 * Exported because TtsFilterControls derives the width of the flyout from it, so changing it
 * resizes both.
 */
export const dropdownFilterWidthPx = 268

const texts = strings.generateAudio.filtering
/**
 * Spread first into each dropdown, so that a filter can override any of it, as the language does
 * with its default.
 */
const dropdown = { columns: 1, widthPx: dropdownFilterWidthPx, defaultValue: anyValue }
/**
 * Turns { young: 'Young' } into [{ value: 'young', label: 'Young' }]. The choices appear in the
 * order in which the keys are written, as long as none of them looks like an integer, since
 * JavaScript moves those to the front.
 */
const toOptions = (labels: Record<string, string>) =>
  Object.entries(labels).map(([value, label]) => ({ value, label }))

const gender = createRadioFilter({
  label: texts.gender.sectionLabel,
  defaultValue: anyValue,
  itemColumnSpacing: '0.85fr 1.25fr 1fr',
  options: toOptions({
    [anyValue]: texts.gender.all,
    female: texts.gender.feminine,
    male: texts.gender.masculine,
  }),
})

/**
 * The keys are the values that the filter reports and the texts are mere labels, so a key can't be
 * reworded like a text.
 */
const category = createDropdownFilter({
  ...dropdown,
  label: texts.category.sectionLabel,
  options: toOptions({
    [anyValue]: texts.category.all,
    narrative_story: texts.category.narrativeAndStory,
    conversational: texts.category.conversational,
    characters_animation: texts.category.charactersAndAnimation,
    social_media: texts.category.socialMedia,
    entertainment_tv: texts.category.entertainmentAndTv,
    advertisement: texts.category.advertisement,
    informative_educational: texts.category.informativeAndEducational,
  }),
})

/**
 * Several ages can be ticked at once, so the default is an empty list and not the "any" value.
 */
const age = createCheckboxFilter({
  label: texts.age.sectionLabel,
  defaultValue: [],
  columns: 1,
  options: toOptions({ young: texts.age.young, middle_aged: texts.age.middleAged, old: texts.age.senior }),
})

/** Only premium voices have a category and an age. */
export function createVoiceFilterConfig(
  voices: readonly TtsVoiceSummary[],
  filterLanguage: string,
  projectLanguage: string,
  hasPremiumVoices: boolean,
): FilterConfig {
  // There is no "any" choice here: one language is always set, and the default is that of the
  // project.
  const language = createDropdownFilter({
    ...dropdown,
    label: texts.language.sectionLabel,
    defaultValue: projectLanguage,
    options: getUniqueBaseLanguagesFromVoices(voices).map(value => ({
      value,
      label: strings.textToSpeechLanguageDisplayStrings[value],
    })),
  })
  // Taken from the chosen language, not from the project's. If its voices have no accents, the
  // dropdown stays visible but disabled, with the "all" entry as its single choice.
  const accents = getUniqueAccentsForLanguage(voices, filterLanguage)
  const accent = createDropdownFilter({
    ...dropdown,
    label: texts.accent.sectionLabel,
    disabled: accents.length === 0,
    options: [
      { value: anyValue, label: texts.accent.all },
      ...accents.map(value => ({ value, label: cleanAccentDisplayName(value) })),
    ],
  })
  const { ariaLables, clearAllLabel } = strings.generateAvatar.filtering
  // Without premium voices the spread of false adds nothing, which leaves gender, language and
  // accent.
  return {
    sections: { gender, language, accent, ...(hasPremiumVoices && { category, age }) },
    strings: { filterButtonAriaLabel: ariaLables.filterButton, clearAllLabel },
  }
}
