import { memo } from 'react'
import { useShallow } from 'zustand/react/shallow'
import { useProject } from '../../../editor/useProjectStore'
import { getLineSelectionBounds } from '../../../model/transcript/lines/lineSelectionBounds'
import { lineHeight, type ScriptLine } from '../../../model/transcript/lines/SectionGeometry'
import { getScriptingSelectionState } from '../../../model/transcript/selection/ScriptSelection'
import { useSettingsStore } from '../../../stores/useSettingsStore'
import { useUiOptionsStore } from '../../../stores/useUiOptionsStore'
import { ScriptItem } from '../words/ScriptItem'
import { UndeleteMarker } from '../words/UndeleteMarker'
import { getTextColor, textBand } from '../words/wordLook'
import { getLineState } from './getLineState'
import styles from './Section.module.css'

interface SectionLineProps {
  line: ScriptLine
  /** "known" draws those that needn't be read first. */
  waveforms: 'none' | 'known' | 'all'
}

/** A line of words. It hears only what concerns it, and passes on to each word only what concerns that. */
export const SectionLine = memo(function SectionLine({ line, waveforms }: SectionLineProps) {
  const { waveformCache } = useProject().sound
  const { scriptingMode, selection, scriptingSelection, cursor, activeId, isPlaying, foundWords } =
    useUiOptionsStore(useShallow(state => getLineState(line, state)))
  const { fillerWordsMode, debugTranscriptItems } = useSettingsStore(
    useShallow(({ fillerWordsMode, repeatFilterList, debugTranscriptItems }) => ({
      fillerWordsMode,
      repeatFilterList,
      debugTranscriptItems,
    })),
  )
  const bounds = getLineSelectionBounds(line, scriptingSelection, selection, scriptingMode)

  return (
    // biome-ignore lint/a11y/noSvgWithoutTitle: it is text, and is read as that.
    <svg className={styles.line} style={{ top: line.top }}>
      {bounds && (
        <rect
          className={styles.selection}
          x={bounds.x0}
          width={Math.max(0, bounds.x1 - bounds.x0)}
          rx={scriptingMode ? 0 : 4}
          {...textBand}
        />
      )}
      {line.items.map((item, i) => {
        const { word } = item
        const wordIndex = line.startWordIndex + i
        const isActive = word.id === activeId
        const match = foundWords?.get(word.id)
        const { isSelected, partialSelection } = scriptingMode
          ? getScriptingSelectionState(word, wordIndex, scriptingSelection)
          : word.getSelectionState(selection)
        return (
          <ScriptItem
            key={word.id}
            item={item}
            color={getTextColor(word, isActive && isPlaying, fillerWordsMode)}
            scriptingMode={scriptingMode}
            isActive={isActive}
            isSelected={isSelected}
            partialSelectionStart={partialSelection?.start}
            partialSelectionEnd={partialSelection?.end}
            match={match}
            isFaded={!!foundWords && !match}
            cursorLetter={cursor?.wordIndex === wordIndex ? cursor.letterIndex : undefined}
            hasWaveform={waveforms === 'all' || (waveforms === 'known' && waveformCache.has(word))}
            tooltip={debugTranscriptItems ? word.toDebugString() : undefined}
          />
        )
      })}
      {line.undeleteMarkers.map(({ x, editTime }) => (
        <UndeleteMarker key={editTime} left={x} height={lineHeight} editTime={editTime} />
      ))}
    </svg>
  )
})
