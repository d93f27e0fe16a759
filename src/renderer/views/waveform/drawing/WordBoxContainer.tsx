import { type MouseEvent, memo, type PointerEventHandler, type ReactNode } from 'react'
import { sendLocalCommand } from '../../../foundation/commands/commandBus'
import { classNames } from '../../../foundation/screen/interfaceConstants'
import { isFillerWord } from '../../../model/transcript/text/suggestedEdits'
import { strings } from '../../../resources/strings'
import { useSettingsStore } from '../../../stores/useSettingsStore'
import type { WaveformCalculator } from '../geometry/WaveformCalculator'
import type { WaveformPicture } from '../WaveformView'
import { layOutWords, type WordPlace, wordBoxPreferredMinWidth } from './layOutWords'
import { usePixelRatio } from './SharpCanvas'
import styles from './WordBoxContainer.module.css'

/** Boxes are placed anew only once in this many pixels of scrolling. */
const originDistance = 4096
/** Of a box with its frame. */
const minWidthToDisplayText = 9

interface WordBoxContainerProps {
  calculator: WaveformCalculator
  picture: WaveformPicture
  onSelectedWordPointerDown: PointerEventHandler
}

/** A column behind the sound for each word, with its text below. The selected stretch of the texts can be dragged. */
export function WordBoxContainer({ calculator, picture, onSelectedWordPointerDown }: WordBoxContainerProps) {
  const { items, offsetX, selection, growingSilenceId, isEditingWordBoundary } = picture
  const fillerWordsMode = useSettingsStore(settings => settings.fillerWordsMode)
  // Words that the user has put on this list are no filler words any more.
  useSettingsStore(settings => settings.repeatFilterList)
  const ratio = usePixelRatio()
  const origin = offsetX - (offsetX % originDistance)
  const places = layOutWords(items, calculator, origin)
  // By whole pixels of the screen, or texts and borders would blur.
  const shiftTo = (x: number) => ({ transform: `translateX(${Math.round(x * ratio) / ratio}px)` })

  const renderWords = (shown: readonly WordPlace[], forSelection: boolean) =>
    shown.map(place => {
      const { word } = place
      const isGrowing = word.id === growingSilenceId && !forSelection
      const seconds = word.lengthInSeconds
      return (
        <WordBox
          key={word.id}
          {...place}
          isSelected={forSelection}
          isFiller={isFillerWord(word, items, fillerWordsMode)}
          silenceLength={isGrowing ? seconds.toFixed(calculator.dragTimeDecimalPrecision) : undefined}
        />
      )
    })

  const placeInRow = ({ left, width }: { left: number; width: number }) => {
    const start = left + offsetX - origin
    return { start, end: start + width }
  }
  const selected = selection && placeInRow(calculator.getShownPlace(selection))

  return (
    <div className={styles.container} onPointerDown={endBoundaryEditing}>
      <div className={styles.row} style={shiftTo(origin - offsetX)}>
        {renderWords(places, false)}
        {selected && (
          <SelectionContainer
            {...selected}
            isDraggable={!isEditingWordBoundary}
            onPointerDown={onSelectedWordPointerDown}
          >
            {renderWords(
              places.filter(({ start, end }) => end > selected.start && start < selected.end),
              true,
            )}
          </SelectionContainer>
        )}
      </div>
    </div>
  )
}

const endBoundaryEditing = () => sendLocalCommand('disableEditWordBoundary')

interface SelectionContainerProps {
  start: number
  end: number
  isDraggable: boolean
  onPointerDown: PointerEventHandler
  children: ReactNode
}

/** Shows a stretch of the row. The words in it lie exactly over the others. */
function SelectionContainer({ start, end, isDraggable, onPointerDown, children }: SelectionContainerProps) {
  return (
    <div
      className={isDraggable ? styles.draggableStrip : styles.fixedStrip}
      style={{ left: start + 2, width: Math.max(0, end - start - 4) }}
      data-testid="selected-words"
      onPointerDown={onPointerDown}
    >
      <div className={styles.selectedWords} style={{ left: -start - 2 }}>
        {children}
      </div>
    </div>
  )
}

interface WordBoxProps extends WordPlace {
  isSelected: boolean
  isFiller: boolean
  /** Seconds, while a drag lets this silence grow. */
  silenceLength: string | undefined
}

const WordBox = memo(function WordBox({
  word,
  start,
  end,
  isSelected,
  isFiller,
  silenceLength,
}: WordBoxProps) {
  const width = end - start
  const classes = [
    styles.word,
    width < wordBoxPreferredMinWidth && styles.narrow,
    isFiller && styles.filler,
    isFiller && word.displayText === strings.script.hesitation && styles.hesitation,
    silenceLength && styles.growing,
  ]
  const select = (event: MouseEvent) => {
    event.stopPropagation()
    sendLocalCommand('selectWord', word.getCenterTimestamp().editTime, event.shiftKey)
  }
  return (
    <div className={classes.filter(Boolean).join(' ')} style={{ left: start, width: Math.max(width, 3) }}>
      {silenceLength && (
        <span className={styles.silenceLength}>
          {strings.waveform.intermediateSilenceDurationLabel(silenceLength)}
        </span>
      )}
      {/* biome-ignore lint/a11y: the arrow keys select words */}
      <div
        className={
          isSelected ? styles.text : `${styles.text} ${classNames.testClasses.waveformPanel.wordBoxText}`
        }
        onClick={isSelected ? undefined : select}
      >
        {width >= minWidthToDisplayText && word.displayText}
      </div>
    </div>
  )
})
