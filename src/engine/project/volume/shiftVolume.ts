import type { VolumeKeyframe, VolumeLevels } from '../../Fenra'
import type { EditTime } from '../../times'
import { Keyframes } from '../timeline/Keyframes'
import { levelsAt } from './volumeLine'

/**
 * Raises or lowers the line between two times by decibels, counted from the keyframes that were there when a drag
 * began and never from the last step of the drag. The edges become steps, so nothing changes outside.
 */
export function shiftVolume(
  volume: Keyframes<VolumeLevels>,
  start: EditTime,
  end: EditTime,
  decibels: number,
  basis: readonly VolumeKeyframe[],
  lowest: number,
  highest: number,
): Keyframes<VolumeLevels> {
  const shift = (level: number) =>
    level === 0 ? 0 : toLevel(Math.min(highest, Math.max(lowest, toDecibels(level) + decibels)))
  const { right: after } = levelsAt(volume, end)
  // There is nothing before the project's start that a step of the drag would leave alone.
  const before = start === 0 ? after : levelsAt(volume, start).left
  const first = shift(basis.find(({ time }) => time === start)?.right ?? before)
  const last = shift(basis.find(({ time }) => time === end)?.left ?? after)

  let shifted = volume
    .splitAt(start, 'after')[0]
    .followedBy(start, Keyframes.at(0, { left: start === 0 ? first : before, right: first }))
  for (const { time, left, right } of basis) {
    if (time <= start || time >= end) continue
    shifted = shifted.followedBy(time, Keyframes.at(0, { left: shift(left), right: shift(right) }))
  }
  return shifted
    .followedBy(end, Keyframes.at(0, { left: last, right: after }))
    .followedBy(end, volume.splitAt(end, 'before')[1])
}

const toDecibels = (level: number) => 20 * Math.log10(level)
const toLevel = (decibels: number) => 10 ** (decibels / 20)
