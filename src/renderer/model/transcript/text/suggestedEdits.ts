import { Settings } from '../../../foundation/settings/Settings'
import type { FillerMode, TranscriptItem, TranscriptMatch } from '../TranscriptItem'

type Items = readonly TranscriptItem[]

/** Punctuation among them is the comma behind a filler sound. */
export function getHesitations(items: Items, includePunctuation: boolean): TranscriptItem[] {
  return items.filter(
    item => item.isHesitation && !item.scriptOnly && (includePunctuation || !item.isPunctuation),
  )
}

export function getPauses(items: Items): TranscriptItem[] {
  return items.filter(item => item.isSpeechGap)
}

export function getRepeatWords(items: Items, includePunctuation: boolean): TranscriptItem[] {
  const ignored = new Set(Settings.repeatFilterList)
  return items.filter(
    item =>
      item.isRepeat &&
      !item.scriptOnly &&
      (includePunctuation || !item.isPunctuation) &&
      !ignored.has(item.displayText.toLowerCase()),
  )
}

export function asMatchGroups(items: Items): TranscriptMatch[][] {
  return items.map(item => [item.asFullMatch()])
}

/** Asked after every edit, so the many words that are none of these are passed over only once. */
export function getSuggestedEditCounts(items: Items, mode: FillerMode, includePunctuation: boolean) {
  const candidates = items.filter(item => item.isSpeechGap || item.isHesitation || item.isRepeat)
  const hesitations = mode === 'repeats' ? [] : getHesitations(candidates, includePunctuation)
  const repeats = mode === 'hesitations' ? [] : getRepeatWords(candidates, includePunctuation)
  const pauses = getPauses(candidates)
  return {
    totalFillerWords: hesitations.length + repeats.length,
    nonSilentFillerWords: countAudible(hesitations) + countAudible(repeats),
    totalPauses: pauses.length,
    nonSilentPauses: countAudible(pauses),
  }
}

function countAudible(items: Items): number {
  return items.filter(item => !item.hasSilence).length
}
