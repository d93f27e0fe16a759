import { expect, test } from 'vitest'
import { dbfsRms, findMinRmsInRange, findZeroCrossing, rmsAndPeak } from './soundAnalysis'

const repeat = (sample: number, count: number) => Array<number>(count).fill(sample)

test.each([
  ['the quietest', [0.5, 0.1, 0.1, 0.5], 2, [1, 3]],
  ['the first of equals', [0.5, 0.25, 0.5, 0.25, 0.5], 1, [1, 2]],
  ['outside digital silence', [...repeat(0.5, 4), ...repeat(0, 10), 0.5, 0.1, 0.1, 0.5], 2, [15, 17]],
  ['a few zeros', [...repeat(0.5, 4), ...repeat(0, 9), 0.5], 2, [4, 6]],
  ['all of a short sound', repeat(0.5, 5), 10, [0, 5]],
  ['nothing in digital silence', repeat(0, 20), 4, [0, 0]],
  ['nothing in nothing', [], 4, [0, 0]],
])('the quietest window is %s', (_, samples, windowSize, expected) => {
  expect(findMinRmsInRange(Float32Array.from(samples), windowSize)).toEqual(expected)
})

test('a full sine has the level 0 dB', () => {
  const sine = Float32Array.from({ length: 1000 }, (_, index) => Math.sin((index * Math.PI) / 500))
  expect(dbfsRms(sine)).toBeCloseTo(0)
  expect(rmsAndPeak(sine)).toEqual({ rmsValue: expect.closeTo(Math.SQRT1_2), peakValue: 1 })
})

test.each([
  [[0.2, 0.1, -0.1], 1, 2],
  [[0.2, 0.1, -0.1], 0, 0],
  [[0.2, 0.1, 0.3], 1, null],
])('%j crosses zero from %i on at %s', (samples, startIndex, expected) => {
  expect(findZeroCrossing(Float32Array.from(samples), startIndex)).toBe(expected)
})
