import { useCallback, useLayoutEffect, useRef } from 'react'
import { useProjectEditor } from '../../../editor/useProjectStore'
import { calculateProjection, roundToNearestMultiple } from '../../../foundation/values/numeric'
import type { ScriptLineItem } from '../../../model/transcript/lines/LineBreaker'
import type { ScriptLine } from '../../../model/transcript/lines/SectionGeometry'
import { useUiOptionsStore } from '../../../stores/useUiOptionsStore'
import { useFrames } from '../../controls/useFrames'
import { findOnLines } from './findOnLines'
import styles from './words.module.css'

/** Pixels. */
const cursorPositionResolution = 0.5

/** The playhead over the active word's waveform, when that word is on one of the lines. */
export function PlaybackCursor({ lines }: { lines: readonly ScriptLine[] }) {
  const found = findOnLines(
    lines,
    useUiOptionsStore(state => state.activeWord),
  )
  return found && <RunningCursor item={found.item} top={found.line.top} />
}

function RunningCursor({ item, top }: { item: ScriptLineItem; top: number }) {
  const { playback } = useProjectEditor()
  const isPlaying = useUiOptionsStore(state => state.isPlaying)
  const cursor = useRef<HTMLDivElement>(null)
  const draw = useCallback(() => {
    const { word, x, width } = item
    const time = playback.getPlaybackEditTime()
    const place = x + calculateProjection(time, word.start.editTime, word.end.editTime, 0, width - 1)
    const rounded = roundToNearestMultiple(place, cursorPositionResolution)
    cursor.current?.style.setProperty('transform', `translate(${rounded}px, ${top}px)`)
  }, [item, top, playback])
  useLayoutEffect(draw, [draw])
  useFrames(draw, isPlaying, 'seek')
  return <div ref={cursor} className={styles.playbackCursor} />
}
