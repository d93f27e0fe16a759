import type { Seconds } from '../../../../engine/times'
import type { WaveformCalculator } from '../geometry/WaveformCalculator'

/** Ticks lie between half of this and this many pixels apart. */
const widestTick = 260

interface RulerTick {
  x: number
  label: string
}

/** From the last tick before the panel's left edge on, but none before the project's start. */
export function getRulerTicks(calculator: WaveformCalculator): { ticks: RulerTick[]; spacing: number } {
  const { samplesPerSegment, sampleRate, editRate, width } = calculator
  const offsetX = calculator.getOffsetX()
  const secondsPerPixel = samplesPerSegment / sampleRate
  // Whole milliseconds, so that each label says exactly where its tick is.
  const interval = Math.round(1000 * 2 ** Math.floor(Math.log2(secondsPerPixel * widestTick)))
  const spacing = interval / 1000 / secondsPerPixel
  const ticks: RulerTick[] = []
  for (let index = Math.max(0, Math.floor(offsetX / spacing)); index * spacing < offsetX + width; index++) {
    const milliseconds = index * interval
    ticks.push({
      x: calculator.getRelativeXFromTime(milliseconds * (editRate / 1000)),
      label: formatTime(milliseconds / 1000, interval < 1000),
    })
  }
  return { ticks, spacing }
}

/** "1:05.500" or "1:02:05"; cut off, not rounded. */
export function formatTime(seconds: Seconds, includeDecimals: boolean): string {
  // Without the addition 1.005 s would be 1004.99… ms.
  const milliseconds = Math.trunc(seconds * 1000 + 1e-6)
  const part = (unit: number, count: number, digits: number) =>
    String(Math.trunc(milliseconds / unit) % count).padStart(digits, '0')
  const hours = Math.trunc(milliseconds / 3_600_000)
  const start = hours > 0 ? `${hours}:${part(60_000, 60, 2)}` : part(60_000, 60, 1)
  return `${start}:${part(1000, 60, 2)}${includeDecimals ? `.${part(1, 1000, 3)}` : ''}`
}
