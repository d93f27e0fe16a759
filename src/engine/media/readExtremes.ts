import type { MediaSound, MinMax } from './MediaLibrary'
import type { MinMaxPyramid } from './MinMaxPyramid'

/** Shorter ranges would look coarse from a pyramid: they are read from the samples. */
const SHORTEST_IN_PYRAMID = 96

const samples = new Float32Array(SHORTEST_IN_PYRAMID)

export function readExtremes(
  sound: Pick<MediaSound, 'read'>,
  pyramid: MinMaxPyramid,
  first: number,
  end: number,
  result: MinMax,
): void {
  if (end - first >= SHORTEST_IN_PYRAMID) {
    pyramid.readMinMax(first, end, result)
    return
  }
  result.min = result.max = 0
  if (end <= first) return
  const range = samples.subarray(0, end - first)
  sound.read(first, range)
  result.min = result.max = range[0]
  for (const sample of range) {
    if (sample < result.min) result.min = sample
    if (sample > result.max) result.max = sample
  }
}
