/** Projects the value from one range onto another, never beyond its ends. Either range may run backwards. */
export function calculateProjection(
  value: number,
  sourceStart: number,
  sourceEnd: number,
  targetStart: number,
  targetEnd: number,
) {
  const ratio = (value - sourceStart) / (sourceEnd - sourceStart)
  const projected = ratio * (targetEnd - targetStart) + targetStart
  return clamp(projected, Math.min(targetStart, targetEnd), Math.max(targetStart, targetEnd))
}

/** The value's place between the two, from 0 to 1. */
export const normalize = (value: number, minimum: number, maximum: number) =>
  calculateProjection(value, minimum, maximum, 0, 1)
export const inverseNormalize = (value: number, minimum: number, maximum: number) =>
  calculateProjection(value, 0, 1, minimum, maximum)

/** When the minimum exceeds the maximum, the maximum wins. */
export const clamp = (value: number, minimum: number, maximum: number) =>
  Math.min(Math.max(value, minimum), maximum)

// A value that stands for a half lies a little below it more often than not, hence the smallest step on top.
export const roundToNDecimals = (value: number, decimals: number) =>
  Math.round((value + Number.EPSILON) * 10 ** decimals) / 10 ** decimals
export const roundToOneDecimal = (value: number) => roundToNDecimals(value, 1)
export const roundToTwoDecimals = (value: number) => roundToNDecimals(value, 2)
export const ceilToTwoDecimals = (value: number) => Math.ceil(value * 100) / 100
export const roundToNearestMultiple = (value: number, multiple: number) =>
  Math.round(value / multiple) * multiple

export const defaultTolerance = 0.002
export const areClose = (a: number, b: number, tolerance = defaultTolerance) => Math.abs(a - b) < tolerance

/** What to take out of the middle of a range so that `remaining` is left of it. */
export function getMiddleRange(start: number, end: number, remaining: number) {
  const removed = Math.max(Math.min(end - start - remaining, end - start), 0)
  const middle = (start + end) / 2
  return { rangeStart: middle - removed / 2, rangeEnd: middle + removed / 2 }
}
