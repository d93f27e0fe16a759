import { classNames } from '../../../foundation/screen/interfaceConstants'
import type { ScriptLineItem } from '../../../model/transcript/lines/LineBreaker'
import { getTextWidth } from '../../../model/transcript/lines/textMeasuring'
import type { TranscriptMatch } from '../../../model/transcript/TranscriptItem'
import { palette } from '../../../resources/palette'
import { strings } from '../../../resources/strings'
import {
  deletedWordFadeOpacity,
  scriptItemStyling,
  searchPartialResultFadeOpacity,
} from '../../../resources/visualConstants'
import { ScriptCursor, scriptCursorWidth } from './ScriptCursor'
import { textBand, textBaseline } from './wordLook'
import styles from './words.module.css'

export interface TranscriptTextProps {
  item: ScriptLineItem
  color: string
  scriptingMode: boolean
  /** The letters that a search has found. */
  match: TranscriptMatch | undefined
  /** By a search that hasn't found it. */
  isFaded: boolean
  /** The letter that the script's cursor stands in front of, when it is in this word. */
  cursorLetter: number | undefined
}

export function TranscriptText({
  item,
  color,
  scriptingMode,
  match,
  isFaded,
  cursorLetter,
}: TranscriptTextProps) {
  const { word, displayText, leadingSpace } = item
  const width = Math.max(item.width, scriptCursorWidth)
  const isErased = word.isDeletedEditableWord(scriptingMode)
  const isDot = word.isHesitation && displayText === strings.script.hesitation
  return (
    <>
      {isErased && word.text !== ' ' && (
        <rect width={width} rx={4} fill={palette.scriptItemEditedBackground} {...textBand} />
      )}
      {displayText === '' ? (
        <rect width={width} fill="transparent" {...textBand} />
      ) : (
        <text
          className={`${styles.text} ${classNames.transcriptItemText}`}
          x={leadingSpace}
          y={textBaseline}
          fill={isDot ? 'transparent' : color}
          fillOpacity={isErased && !isFaded ? deletedWordFadeOpacity : undefined}
          letterSpacing={word.text === ' ' ? 6 : undefined}
        >
          {match ? <MatchedLetters text={displayText} match={match} /> : displayText}
        </text>
      )}
      {isDot && (
        <circle cx={Math.round(width / 2)} cy={textBand.y + textBand.height / 2} r={3} fill={color} />
      )}
      {cursorLetter !== undefined && (
        // A new one at each place, so that it doesn't arrive in the dark half of its blink.
        <ScriptCursor
          key={cursorLetter}
          x={leadingSpace + getTextWidth(displayText.slice(0, cursorLetter), scriptItemStyling.fontString)}
        />
      )}
    </>
  )
}

function MatchedLetters({ text, match: { matchStart, matchEnd } }: { text: string; match: TranscriptMatch }) {
  return (
    <>
      <tspan fillOpacity={searchPartialResultFadeOpacity}>{text.slice(0, matchStart)}</tspan>
      <tspan>{text.slice(matchStart, matchEnd + 1)}</tspan>
      <tspan fillOpacity={searchPartialResultFadeOpacity}>{text.slice(matchEnd + 1)}</tspan>
    </>
  )
}
