/*
 * Turns the user's choices into the prompt for writing, rewriting or summarizing a script. The
 * keys of the choices are first replaced by their labels, so that the prompt holds readable words,
 * and then the operation picks the prompt and what goes into it.
 */
import type { SettingsValues } from '../../foundation/settings/defaultSettings'
import { strings } from '../../resources/strings'
import type { LanguageModelPrompt } from '../languageModel/getResponseForPrompt'
import { getCreatePrompt, getRewritePrompt, getSummarizePrompt } from './scriptPrompts'

/** What the user has chosen, by the keys of `strings.generateScript`. `keywords` is the idea, or the text to work on. */
export type ScriptGenParams = SettingsValues['savedScriptGenParams']

type Labels = Record<string, string>
const styles: Labels = strings.generateScript.styles
const typeCategories: Labels = strings.generateScript.typeCategories
/**
 * By category, then by type. A type key that stood under two categories would count for the later
 * one.
 */
const types: Record<string, Labels> = strings.generateScript.types

/** The category of each type. */
export const categoryMap: ReadonlyMap<string, string> = new Map(
  Object.entries(types).flatMap(([category, labels]) => Object.keys(labels).map(type => [type, category])),
)

const numSectionsForDuration: Record<string, number> = { short: 5, medium: 10, long: 15, max: 20 }

export function getUserPrompt(params: ScriptGenParams): LanguageModelPrompt {
  const { operation, keywords, type } = params
  // A language code without a display name goes into the prompt as it is.
  const language =
    strings.translationLanguageDisplayStrings[params.targetLanguageCode] ?? params.targetLanguageCode
  // The type must be a known one even for a summary, which makes no use of it: without a category,
  // the lookup of `subCategory` throws.
  const category = categoryMap.get(type)!
  const wishes = {
    category: typeCategories[category],
    subCategory: types[category][type],
    style: styles[params.style],
    language,
  }
  switch (operation) {
    case 'create':
      return getCreatePrompt({
        ...wishes,
        idea: keywords,
        sectionCount: numSectionsForDuration[params.duration],
      })
    case 'rewrite':
      return getRewritePrompt({ ...wishes, transcript: keywords })
    case 'summarize':
      return getSummarizePrompt({ transcript: keywords, language })
    default:
      console.error('Undefined user prompt operation provided to getUserPrompt', operation)
      throw new Error('Undefined user prompt operation')
  }
}
