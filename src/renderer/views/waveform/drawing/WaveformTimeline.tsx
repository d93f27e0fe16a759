import type { PointerEventHandler } from 'react'
import { waveformEditorPanelDimensions } from '../../../foundation/screen/interfaceConstants'
import { fontFamilyProximaSemibold } from '../../../stylekit/fontFamilies'
import type { TimeSpan, WaveformCalculator } from '../geometry/WaveformCalculator'
import styles from './drawing.module.css'
import { getRulerTicks } from './rulerTicks'
import { SharpCanvas } from './SharpCanvas'

const { timelineHeight } = waveformEditorPanelDimensions
const marksPerTick = 5

interface WaveformTimelineProps {
  calculator: WaveformCalculator
  selection: TimeSpan | null
  selectionColor: string
  onPointerDown: PointerEventHandler
}

/** The time ruler. Over the selection it is a coloured band with black marks. */
export function WaveformTimeline({
  calculator,
  selection,
  selectionColor,
  onPointerDown,
}: WaveformTimelineProps) {
  function draw(context: CanvasRenderingContext2D, ratio: number): void {
    const { ticks, spacing } = getRulerTicks(calculator)
    const toScreen = (size: number) => Math.round(size * ratio)
    const drawTicks = (labelColor: string, markColor: string) => {
      context.font = `${12 * ratio}px ${fontFamilyProximaSemibold}, sans-serif`
      for (const { x, label } of ticks) {
        context.fillStyle = labelColor
        context.fillText(label, toScreen(x + 1), toScreen(19))
        context.fillStyle = markColor
        for (let mark = 0; mark < marksPerTick; mark++) {
          const left = Math.floor((x + (mark * spacing) / marksPerTick) * ratio)
          const length = mark === 0 ? 14 : 8
          context.fillRect(left, toScreen(timelineHeight - length), toScreen(1), toScreen(length))
        }
      }
    }

    drawTicks('rgba(255, 255, 255, 0.85)', 'rgba(255, 255, 255, 0.5)')
    if (!selection) return
    const { left, width } = calculator.getShownPlace(selection)
    const radius = toScreen(4)
    context.save()
    context.beginPath()
    const bandWidth = toScreen(left + width) - toScreen(left)
    context.roundRect(toScreen(left), toScreen(2), bandWidth, toScreen(timelineHeight), [
      radius,
      radius,
      0,
      0,
    ])
    context.fillStyle = selectionColor
    context.fill()
    context.clip()
    drawTicks('#000', '#000')
    context.restore()
  }

  return (
    <div className={styles.timeline} onPointerDown={onPointerDown}>
      <SharpCanvas width={calculator.width} height={timelineHeight} draw={draw} />
    </div>
  )
}
