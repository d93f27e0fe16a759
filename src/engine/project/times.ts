/** Times are whole edit units. Callers calculate them from seconds, so each is rounded where it comes in. */
export function wholeTime(time: number): number {
  if (!Number.isFinite(time)) throw new RangeError(`Not a time: ${time}`)
  return Math.round(time) + 0
}
