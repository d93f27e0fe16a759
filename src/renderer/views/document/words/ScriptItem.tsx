import { memo } from 'react'
import { classNames } from '../../../foundation/screen/interfaceConstants'
import { searchNonResultFadeOpacity } from '../../../resources/visualConstants'
import { TranscriptText, type TranscriptTextProps } from './TranscriptText'
import { TranscriptWaveform } from './TranscriptWaveform'
import { getSelectedPartColor, getWaveformColor } from './wordLook'

interface ScriptItemProps extends TranscriptTextProps {
  isActive: boolean
  isSelected: boolean
  /** Fractions of the word. */
  partialSelectionStart: number | undefined
  partialSelectionEnd: number | undefined
  hasWaveform: boolean
  tooltip: string | undefined
}

/** A word above its sound. Nothing here may depend on the word's times: they change without a new drawing. */
export const ScriptItem = memo(function ScriptItem(props: ScriptItemProps) {
  const { item, scriptingMode, partialSelectionStart: start, partialSelectionEnd: end } = props
  const { word, x, width } = item
  const waveformId = `waveform-${word.id}`
  return (
    <g
      id={word.id}
      className={classNames.transcriptItem}
      transform={`translate(${x})`}
      fill={getWaveformColor(props.isSelected, props.isActive, scriptingMode)}
      fillOpacity={props.isFaded ? searchNonResultFadeOpacity : undefined}
    >
      {props.tooltip && <title>{props.tooltip}</title>}
      {props.hasWaveform && width > 0 && !word.scriptOnly && (
        <TranscriptWaveform id={waveformId} word={word} width={width} />
      )}
      {start !== undefined && end !== undefined && (
        <use
          href={`#${waveformId}`}
          fill={getSelectedPartColor(scriptingMode)}
          style={{ clipPath: `inset(0 ${100 * (1 - end)}% 0 ${100 * start}%)` }}
        />
      )}
      <TranscriptText {...props} />
    </g>
  )
})
