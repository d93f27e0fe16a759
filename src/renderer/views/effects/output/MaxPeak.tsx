/*
 * Shows the highest peak in decibels on a coloured button. The player keeps the peak, and this
 * component asks for it every 200 ms and converts it.
 */
import { useEffect, useState } from 'react'
import { useProjectEditor } from '../../../editor/useProjectStore'
import { levelToDb } from '../../../foundation/media/levels'
import { roundToOneDecimal } from '../../../foundation/values/numeric'
import { accessibilityStrings } from '../../../resources/accessibility'
import { strings } from '../../../resources/strings'
import styles from './OutputMeter.module.css'

const updatePeaksInterval = 200
const peakColors = { high: '#ff0000', medium: '#ffc500', low: '#4ad437' }

/**
 * Judges the unrounded level, so -9.04 is already low although it reads -9.0.
 */
const getPeakColor = (decibels: number) =>
  decibels >= 0 ? peakColors.high : decibels >= -9 ? peakColors.medium : peakColors.low

/** The highest peak since playback started. A click begins anew. */
export function MaxPeak() {
  const editor = useProjectEditor()
  const [peakDb, setPeakDb] = useState(() => levelToDb(editor.player.getMaxPeak()))

  useEffect(() => {
    // As long as the peak stays the same, React gets an equal number and has nothing to redraw.
    const timer = setInterval(() => setPeakDb(levelToDb(editor.player.getMaxPeak())), updatePeaksInterval)
    return () => clearInterval(timer)
  }, [editor])

  const reset = () => {
    editor.player.resetMaxPeak()
    // Set here too, so the click shows at once and not only at the next tick of the timer.
    setPeakDb(Number.NEGATIVE_INFINITY)
  }
  // A reset leaves negative infinity, which has no decimals to round and gets its own text.
  const text = Number.isFinite(peakDb) ? roundToOneDecimal(peakDb).toFixed(1) : strings.negativeInf
  const label = accessibilityStrings.propertiesPanel.maxPeak(text)
  return (
    <button
      type="button"
      className={styles.peak}
      style={{ color: getPeakColor(peakDb) }}
      title={label}
      aria-label={label}
      onClick={reset}
    >
      {text}
    </button>
  )
}
