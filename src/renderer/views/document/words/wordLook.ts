import { classNames } from '../../../foundation/screen/interfaceConstants'
import { getTextWidth } from '../../../model/transcript/lines/textMeasuring'
import type { TranscriptItem } from '../../../model/transcript/TranscriptItem'
import { scriptItemStyling } from '../../../resources/visualConstants'

/** Names the colour of a word's text in the style sheet. */
export type WordKind = 'played' | 'incoming' | 'soundless' | 'filler' | 'spoken'

export function getWordKind(word: TranscriptItem, isBeingPlayed: boolean, isFiller: boolean): WordKind {
  if (isBeingPlayed) return 'played'
  if (word.isIncoming) return 'incoming'
  if (word.scriptOnly || (word.hasSilence && !word.hasNonSilence)) return 'soundless'
  return isFiller ? 'filler' : 'spoken'
}

const { activeText, hesitation, pause, silence } = classNames.testClasses

/** By these classes, tests that drive the window find words of a kind. */
export function getTestClasses({ isHesitation, isGap }: TranscriptItem, kind: WordKind): string {
  const soundClass = isHesitation ? hesitation : isGap ? pause : kind === 'soundless' ? silence : ''
  return kind === 'played' ? `${activeText} ${soundClass}` : soundClass
}

export const getScriptTextWidth = (text: string) => getTextWidth(text, scriptItemStyling.fontString)
