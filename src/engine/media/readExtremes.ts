import type { MediaSound, MinMax } from './MediaLibrary'
import { type MinMaxPyramid, SHORTEST_RANGE } from './MinMaxPyramid'

const channels = [new Float32Array(SHORTEST_RANGE), new Float32Array(SHORTEST_RANGE)]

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
  const [left, right] = channels.map(samples => samples.subarray(0, end - first))
  sound.read(first, left, right)
  result.min = result.max = left[0]
  for (const samples of [left, right]) {
    for (const sample of samples) {
      if (sample < result.min) result.min = sample
      if (sample > result.max) result.max = sample
    }
  }
}
