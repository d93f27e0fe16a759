/** One stretch of playback, in samples of the timeline. */
export interface Run {
  readonly id: number
  readonly first: number
  readonly rangeStart: number
  readonly rangeEnd: number
  /** Goes on at the range's start whenever it comes to its end. */
  readonly isLooped: boolean
}

/** Where on the timeline a run is after so many samples. */
export function placeInRun({ first, rangeStart, rangeEnd, isLooped }: Run, frames: number): number {
  const place = first + frames
  if (!isLooped || place < rangeEnd) return place
  return rangeStart + ((place - rangeEnd) % (rangeEnd - rangeStart))
}
