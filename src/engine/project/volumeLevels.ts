import type { VolumeLevels } from '../Fenra'
import type { Keyframes } from './Keyframes'

/** The level arriving at a time and leaving it. Between two keyframes it runs in a straight line. */
export function levelsAt(volume: Keyframes<VolumeLevels>, time: number): VolumeLevels {
  const index = volume.indexInForceAt(time)
  if (index < 0) return { left: 1, right: 1 }
  const before = volume.valueAt(index)
  const start = volume.timeAt(index)
  if (start === time) return before
  if (index === volume.size - 1) return { left: before.right, right: before.right }
  const share = (time - start) / (volume.timeAt(index + 1) - start)
  const level = before.right + (volume.valueAt(index + 1).left - before.right) * share
  return { left: level, right: level }
}
