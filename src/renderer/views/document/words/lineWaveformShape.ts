import type { LineItems, ScriptLineItem } from '../../../model/transcript/lines/LineBreaker'
import { palette } from '../../../resources/palette'
import { searchNonResultFadeOpacity } from '../../../resources/visualConstants'

/** Pixels, at the bottom of a line. */
export const waveformHeight = 20

/**
 * A word's points as a piece of its line's path. They may have been read where the word had more or less space around
 * it, and are stretched to fit.
 */
export function getWordPath(points: string, { x, width }: Pick<ScriptLineItem, 'x' | 'width'>): string {
  // Between the two corners on the ground, each peak has a point at its left and one at its right.
  const corners = points.split(',')
  const step = `h${Number((width / (corners.length / 2 - 1)).toFixed(4))}V`
  const heights: string[] = []
  for (let i = 1; i < corners.length - 1; i += 2) heights.push(corners[i].slice(corners[i].indexOf(' ') + 1))
  return `M${x} ${waveformHeight}V${heights.join(step)}${step}${waveformHeight}Z`
}

export interface WaveformMarks {
  scriptingMode: boolean
  selected: { x0: number; x1: number } | null
  activeId: string | undefined
  /** By their ids; null while nothing is searched. */
  foundWords: ReadonlyMap<string, unknown> | null
}

/** Each holds from its x to the next one's. */
export function getWaveformColors(
  items: LineItems,
  { scriptingMode, selected, activeId, foundWords }: WaveformMarks,
) {
  const changes: { x: number; color: string; opacity: number }[] = []
  for (const { word, x: left, width } of items) {
    const fade = foundWords && !foundWords.has(word.id) ? searchNonResultFadeOpacity : 1
    const selectionEdges = selected
      ? [selected.x0, selected.x1].filter(x => left < x && x < left + width)
      : []
    for (const x of [left, ...selectionEdges]) {
      const isSelected = !!selected && selected.x0 <= x && x < selected.x1
      const isYellow = isSelected && !scriptingMode
      const isLit = scriptingMode ? isSelected : word.id === activeId
      const color = isYellow ? palette.accentYellow : 'white'
      const opacity = fade * (isYellow ? 1 : isLit ? 0.3 : 0.1)
      const last = changes.at(-1)
      if (last?.color !== color || last.opacity !== opacity) changes.push({ x, color, opacity })
    }
  }
  return changes
}
