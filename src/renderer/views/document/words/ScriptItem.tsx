import { memo } from 'react'
import { classNames } from '../../../foundation/screen/interfaceConstants'
import type { ScriptLineItem } from '../../../model/transcript/lines/LineBreaker'
import type { TranscriptMatch } from '../../../model/transcript/TranscriptItem'
import { toDrawnIndex } from '../../../model/transcript/text/frenchBlank'
import { strings } from '../../../resources/strings'
import {
  deletedWordFadeOpacity,
  searchNonResultFadeOpacity,
  searchPartialResultFadeOpacity,
} from '../../../resources/visualConstants'
import { getTestClasses, type WordKind } from './wordLook'
import styles from './words.module.css'

interface ScriptItemProps {
  item: ScriptLineItem
  kind: WordKind
  isSelected: boolean
  /** Its text was typed away, but its sound is still there. */
  isErased: boolean
  /** The letters that a search has found. */
  match: TranscriptMatch | undefined
  /** By a search that hasn't found it. */
  isFaded: boolean
  tooltip: string | undefined
  /** At the cursor in this word, what an input method is still putting together. */
  composed: { text: string; letterIndex: number } | undefined
}

const wordClasses = `${classNames.transcriptItem} ${classNames.transcriptItemText} ${styles.word}`

/**
 * A word, as one plain element: a fast scroll makes thirty of them in every frame. Nothing here may depend on the
 * word's times, which change without a new drawing.
 */
export const ScriptItem = memo(function ScriptItem(props: ScriptItemProps) {
  const { item, kind, isErased, match, isFaded, composed } = props
  const { word, width, leadingSpace, trailingSpace, displayText } = item
  const isDot = word.isHesitation && displayText === strings.script.hesitation
  const look = isDot ? styles.dot : isErased && word.text !== ' ' ? styles.erased : ''
  return (
    <span
      id={word.id}
      className={`${wordClasses} ${styles[kind]} ${look} ${getTestClasses(word, kind)}`}
      style={{
        width: composed ? undefined : width,
        paddingRight: composed ? trailingSpace : undefined,
        textIndent: leadingSpace,
        opacity: isFaded ? searchNonResultFadeOpacity : undefined,
      }}
      title={props.tooltip}
      data-selected={props.isSelected || undefined}
    >
      {composed ? (
        <>
          {displayText.slice(0, composed.letterIndex)}
          <span className={styles.composed}>{composed.text}</span>
          {displayText.slice(composed.letterIndex)}
        </>
      ) : match ? (
        <MatchedLetters
          text={displayText}
          start={toDrawnIndex(word, match.matchStart)}
          end={toDrawnIndex(word, match.matchEnd + 1)}
        />
      ) : isErased && !isFaded ? (
        <span style={{ opacity: deletedWordFadeOpacity }}>{displayText}</span>
      ) : (
        displayText
      )}
    </span>
  )
})

function MatchedLetters({ text, start, end }: { text: string; start: number; end: number }) {
  const unmatched = { opacity: searchPartialResultFadeOpacity }
  return (
    <>
      <span style={unmatched}>{text.slice(0, start)}</span>
      {text.slice(start, end)}
      <span style={unmatched}>{text.slice(end)}</span>
    </>
  )
}
