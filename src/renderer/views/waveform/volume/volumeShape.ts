import type { EditTime } from '../../../../engine/times'
import { calculateProjection, clamp } from '../../../foundation/values/numeric'
import type { VolumeModel } from '../../../model/project/sound/VolumeModel'
import { findFirstIndex } from '../../../model/transcript/findFirstIndex'
import { overhang, type TimeSpan, type WaveformCalculator } from '../geometry/WaveformCalculator'

/** In pixels of the panel. */
export interface VolumePoint {
  time: EditTime
  x: number
  /** Of the level that arrives here. */
  leftY: number
  /** Of the level that leaves. */
  rightY: number
}

export type VolumeRange = readonly [x1: number, y1: number, x2: number, y2: number]

/** What the panel shows of the volume line inside the selection: its keyframes, and the straight pieces between. */
export function getVolumeShape(
  volumeModel: Pick<VolumeModel, 'getVolumeAtTime'>,
  keyframeTimes: readonly EditTime[],
  [start, end]: TimeSpan,
  calculator: WaveformCalculator,
  levelToY: (level: number) => number,
): { keyframes: VolumePoint[]; ranges: VolumeRange[] } {
  const edges = [-overhang, calculator.width + overhang] as const
  const from = Math.max(start, calculator.getTimeFromRelativeX(edges[0]))
  const to = Math.min(end, calculator.getTimeFromRelativeX(edges[1]))
  if (from > to) return { keyframes: [], ranges: [] }

  const toPoint = (time: EditTime): VolumePoint => {
    const { left, right } = volumeModel.getVolumeAtTime(time)
    return { time, x: calculator.getRelativeXFromTime(time), leftY: levelToY(left), rightY: levelToY(right) }
  }
  const first = findFirstIndex(keyframeTimes, time => time >= from)
  const behind = findFirstIndex(keyframeTimes, time => time > to)
  const keyframes = keyframeTimes.slice(first, behind).map(toPoint)
  const points = [
    toPoint(Math.max(start, keyframeTimes[first - 1] ?? start)),
    ...keyframes,
    toPoint(Math.min(end, keyframeTimes[behind] ?? end)),
  ]

  const ranges = points.slice(1).flatMap((next, index): VolumeRange[] => {
    const point = points[index]
    if (point.x === next.x) return []
    // A point may lie millions of pixels away, where a drawing's numbers are too coarse.
    const [x1, x2] = [point.x, next.x].map(x => clamp(x, ...edges))
    const yAt = (x: number) => calculateProjection(x, point.x, next.x, point.rightY, next.leftY)
    return [[x1, yAt(x1), x2, yAt(x2)]]
  })
  return { keyframes, ranges }
}
