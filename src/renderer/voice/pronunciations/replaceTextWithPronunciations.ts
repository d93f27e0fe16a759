import type { PronunciationReplacement } from '../../foundation/settings/defaultSettings'
import { Settings } from '../../foundation/settings/Settings'
import { escapeRegExp } from '../../foundation/values/escapeRegExp'
import { normalizePronunciationText } from './pronunciationDictionary'

const wordCharacterClass = String.raw`[\p{L}\p{N}\p{M}]`

const toKey = (text: string) => normalizePronunciationText(text).toLocaleLowerCase()

/** The text as it is to be spoken. Only whole words are replaced, in any case; of duplicates the last counts. */
export function replaceTextWithPronunciations(
  text: string,
  replacements: readonly PronunciationReplacement[] = Settings.ttsPronunciationReplacements,
): string {
  const spokenForms = new Map<string, string>()
  for (const { source, replacement } of replacements) {
    // With hyphens it stays one word, and so keeps the time of the word that it stands for.
    if (source && replacement) {
      spokenForms.set(toKey(source), normalizePronunciationText(replacement).replace(/\s/g, '-'))
    }
  }
  if (spokenForms.size === 0) return text

  const longestFirst = [...spokenForms.keys()].sort((one, other) => other.length - one.length)
  const anyKey = longestFirst.map(escapeRegExp).join('|')
  const pattern = new RegExp(`(?<!${wordCharacterClass})(?:${anyKey})(?!${wordCharacterClass})`, 'giu')
  return normalizePronunciationText(text).replace(pattern, match => spokenForms.get(toKey(match)) ?? match)
}
