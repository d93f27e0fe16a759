import type { VolumeLevels } from '../../Fenra'
import type { EditLength, EditTime } from '../../times'
import { Keyframes } from '../timeline/Keyframes'

/** The volume of a piece of the timeline, and whether keyframes lay exactly on its edges. */
export interface VolumeSpan {
  /** Strictly inside, timed from the piece's start. */
  readonly inside: Keyframes<VolumeLevels>
  readonly atStart: VolumeLevels
  readonly atEnd: VolumeLevels
  readonly startsOnKeyframe: boolean
  readonly endsOnKeyframe: boolean
}

/** The level arriving at a time and leaving it. Between two keyframes it runs in a straight line. */
export function levelsAt(volume: Keyframes<VolumeLevels>, time: EditTime): VolumeLevels {
  const index = volume.indexInForceAt(time)
  if (index < 0) return { left: 1, right: 1 }
  const before = volume.valueAt(index)
  const start = volume.timeAt(index)
  if (start === time) return before
  if (index === volume.size - 1) return { left: before.right, right: before.right }
  const level = levelBetween(
    start,
    before.right,
    volume.timeAt(index + 1),
    volume.valueAt(index + 1).left,
    time,
  )
  return { left: level, right: level }
}

export function levelBetween(
  start: EditTime,
  from: number,
  end: EditTime,
  to: number,
  time: EditTime,
): number {
  return from === to ? from : from + (to - from) * ((time - start) / (end - start))
}

export function volumeSpan(volume: Keyframes<VolumeLevels>, start: EditTime, end: EditTime): VolumeSpan {
  return {
    inside: volume.inside(start, end),
    atStart: levelsAt(volume, start),
    atEnd: levelsAt(volume, end),
    startsOnKeyframe: volume.has(start),
    endsOnKeyframe: volume.has(end),
  }
}

/** What stays sounds as before, so the level makes a step where the two sides differ. */
export function removeVolume(
  volume: Keyframes<VolumeLevels>,
  start: EditTime,
  end: EditTime,
  duration: EditLength,
): Keyframes<VolumeLevels> {
  const [before] = volume.splitAt(start, 'after')
  const [, after] = volume.splitAt(end, 'before')
  const arriving = levelsAt(volume, start).left
  const right = end < duration ? levelsAt(volume, end).right : arriving
  const left = start === 0 ? right : arriving
  const joined = before.followedBy(start, Keyframes.at(0, { left, right })).followedBy(start, after)
  return isPlain(volume, start) || isPlain(volume, end) ? joined : withoutIfStraight(joined, start)
}

/** Puts a piece in with its own volume, and leaves the levels around it as they are. */
export function insertVolume(
  volume: Keyframes<VolumeLevels>,
  time: EditTime,
  length: EditLength,
  span: VolumeSpan,
  duration: EditLength,
): Keyframes<VolumeLevels> {
  const around = levelsAt(volume, time)
  const [before] = volume.splitAt(time, 'after')
  const [, after] = volume.splitAt(time, 'before')
  const end = time + length
  // On a slope the level was calculated; the remembered one makes the restored line exactly the old one.
  const arrivesSame = time === 0 || isClose(around.left, span.atStart.left)
  const left = arrivesSame ? span.atStart.left : around.left
  const leavesSame = time === duration || isClose(around.right, span.atEnd.right)
  const right = leavesSame ? span.atEnd.right : around.right
  let joined = before
    .followedBy(time, Keyframes.at(0, { left, right: span.atStart.right }))
    .followedBy(time, span.inside)
    .followedBy(end, Keyframes.at(0, { left: span.atEnd.left, right }))
    .followedBy(end, after)
  if (!span.startsOnKeyframe) joined = withoutIfStraight(joined, time)
  if (!span.endsOnKeyframe) joined = withoutIfStraight(joined, end)
  return joined
}

/**
 * Something new takes the level that it finds; at a step the louder one. Sound that would land in the middle of a
 * silence is heard all the same: who records there would otherwise believe it lost.
 */
export function insertAtLevelAround(
  volume: Keyframes<VolumeLevels>,
  time: EditTime,
  length: EditLength,
  duration: EditLength,
  isSound: boolean,
): Keyframes<VolumeLevels> {
  const around = levelsAt(volume, time)
  const level = Math.max(around.left, around.right) || (isSound ? 1 : 0)
  const levels = { left: level, right: level }
  const keyframeStays = isPlain(volume, time)
  const span: VolumeSpan = {
    inside: Keyframes.empty(),
    atStart: levels,
    atEnd: levels,
    startsOnKeyframe: keyframeStays && time === duration,
    endsOnKeyframe: keyframeStays && time > 0 && time < duration,
  }
  return insertVolume(volume, time, length, span, duration)
}

export function setVolume(
  volume: Keyframes<VolumeLevels>,
  start: EditTime,
  end: EditTime,
  level: number,
): Keyframes<VolumeLevels> {
  const left = start === 0 ? level : levelsAt(volume, start).left
  const right = levelsAt(volume, end).right
  const [before] = volume.splitAt(start, 'after')
  const [, after] = volume.splitAt(end, 'before')
  let changed = before
    .followedBy(start, Keyframes.at(0, { left, right: level }))
    .followedBy(end, Keyframes.at(0, { left: level, right }))
    .followedBy(end, after)
  if (!isPlain(volume, start)) changed = withoutIfStraight(changed, start)
  if (!isPlain(volume, end)) changed = withoutIfStraight(changed, end)
  return changed
}

/** A keyframe without a step is one that somebody put there, not the edge of a silence. */
function isPlain(volume: Keyframes<VolumeLevels>, time: EditTime): boolean {
  const levels = volume.get(time)
  return levels !== undefined && levels.left === levels.right
}

/** Takes a keyframe away that changes nothing, but never the one at 0. */
function withoutIfStraight(volume: Keyframes<VolumeLevels>, time: EditTime): Keyframes<VolumeLevels> {
  const index = volume.indexAt(time)
  if (index <= 0) return volume
  const { left, right } = volume.valueAt(index)
  const before = volume.valueAt(index - 1).right
  let expected = before
  if (index < volume.size - 1) {
    const next = volume.valueAt(index + 1).left
    expected = levelBetween(volume.timeAt(index - 1), before, volume.timeAt(index + 1), next, time)
  }
  return isClose(left, right) && isClose(left, expected) ? volume.without(time) : volume
}

function isClose(one: number, other: number): boolean {
  return Math.abs(one - other) <= 1e-9 * Math.max(1, Math.abs(one))
}
