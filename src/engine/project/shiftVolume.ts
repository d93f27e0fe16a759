import type { VolumeLevels } from '../Fenra'
import { Keyframes } from './Keyframes'
import { levelsAt } from './volumeLine'

/** Keyframes as they were when a drag began. Without their times they are taken in order. */
export type VolumeBasis = readonly (VolumeLevels & { readonly time?: number })[]

/**
 * Raises or lowers the line between two times by decibels, counted from the basis and never from the last step of the
 * drag. The edges become steps, so nothing changes outside.
 */
export function shiftVolume(
  volume: Keyframes<VolumeLevels>,
  start: number,
  end: number,
  decibels: number,
  basis: VolumeBasis,
  lowest: number,
  highest: number,
): Keyframes<VolumeLevels> {
  const shift = (level: number) =>
    level === 0 ? 0 : toLevel(Math.min(highest, Math.max(lowest, toDecibels(level) + decibels)))
  const { left: outsideLeft } = levelsAt(volume, start)
  const { right: outsideRight } = levelsAt(volume, end)
  const times = timesOfBasis(volume, start, end, basis)
  const first = times[0] === start ? basis[0].right : outsideLeft
  const last = times.at(-1) === end ? basis[basis.length - 1].left : outsideRight

  let shifted = volume
    .splitAt(start, 'after')[0]
    .followedBy(
      start,
      Keyframes.at(0, { left: start === 0 ? shift(first) : outsideLeft, right: shift(first) }),
    )
  times.forEach((time, index) => {
    if (time <= start || time >= end) return
    const { left, right } = basis[index]
    shifted = shifted.followedBy(time, Keyframes.at(0, { left: shift(left), right: shift(right) }))
  })
  return shifted
    .followedBy(end, Keyframes.at(0, { left: shift(last), right: outsideRight }))
    .followedBy(end, volume.splitAt(end, 'before')[1])
}

function timesOfBasis(
  volume: Keyframes<VolumeLevels>,
  start: number,
  end: number,
  basis: VolumeBasis,
): number[] {
  if (basis.length === 0) return []
  if (basis.every(({ time }) => time !== undefined)) return basis.map(({ time }) => time!)
  const times = volume.times().filter(time => time >= start && time <= end)
  // An earlier step of the same drag may have put keyframes on the edges, which the basis doesn't have.
  const added = times.length - basis.length
  const startWasThere = added === 1 && times.at(-1) === end && volume.get(start)?.left === basis[0].left
  const skipped = added <= 0 || startWasThere || times[0] !== start ? 0 : 1
  return times.slice(skipped, skipped + basis.length)
}

const toDecibels = (level: number) => 20 * Math.log10(level)
const toLevel = (decibels: number) => 10 ** (decibels / 20)
