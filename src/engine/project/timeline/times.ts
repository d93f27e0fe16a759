import type { EditTime, EditUnits } from '../../times'

/** Callers calculate them from seconds, so each is rounded where it comes in. */
export function wholeTime(time: EditUnits): EditUnits {
  if (!Number.isFinite(time)) throw new RangeError(`Not a time: ${time}`)
  return Math.round(time) + 0
}

/** The time of a new keyframe. */
export function keyframeTime(time: EditTime): EditTime {
  const whole = wholeTime(time)
  if (whole < 0) throw new RangeError(`A keyframe can't lie before the project's start: ${time}`)
  return whole
}
