import { MAX_WORDS_IN_REPEAT } from '../../model/transcript/text/repeatedWords'
import {
  defaultSpeechLocaleByLanguage,
  detectIsHesitation,
  type LanguageCode,
} from '../../resources/languages'

/** Longer phrases are never taken for repeats. */
export const isShortEnough = (text: string) => text.trim().split(/ +/).length <= MAX_WORDS_IN_REPEAT

/** No blank can be typed behind the last word that fits. */
export const limitTypedPhrase = (text: string) => (isShortEnough(`${text}x`) ? text : text.trimEnd())

/** The newest entry is the last. A filler sound can't be ignored as a repeat. */
export function addToFilter(
  list: readonly string[],
  text: string,
  projectLanguage: string,
): readonly string[] {
  const entry = text.trim().replace(/ +/g, ' ').toLowerCase()
  const locale = defaultSpeechLocaleByLanguage[projectLanguage as LanguageCode]
  if (entry === '' || detectIsHesitation(entry, locale)) return list
  return [...list.filter(other => other !== entry), entry]
}
