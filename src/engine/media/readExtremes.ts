import type { MediaSound, MinMax } from './MediaLibrary'
import { type MinMaxPyramid, SHORTEST_RANGE } from './MinMaxPyramid'

const samples = new Float32Array(SHORTEST_RANGE)

export function readExtremes(
  sound: Pick<MediaSound, 'read'>,
  pyramid: MinMaxPyramid,
  first: number,
  end: number,
  result: MinMax,
): void {
  if (end - first >= SHORTEST_RANGE) {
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
