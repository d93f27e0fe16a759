import { expect, test } from 'vitest'
import { timeRangeHasSilenceOrNonsilence } from './silences'

const apart = [
  { start: 100, end: 200 },
  { start: 300, end: 400 },
]
const touching = [
  { start: 100, end: 200 },
  { start: 200, end: 300 },
  { start: 300, end: 400 },
  { start: 500, end: 600 },
]

test.each([
  [0, 100, [], false, true],
  [150, 350, apart, true, true],
  [200, 300, apart, false, true],
  [120, 180, apart, true, false],
  [50, 150, apart, true, true],
  [350, 450, apart, true, true],
  [150, 390, touching, true, false],
  [150, 450, touching, true, true],
  [400, 500, touching, false, true],
])('from %d to %d', (start, end, ranges, hasSilence, hasNonSilence) => {
  expect(timeRangeHasSilenceOrNonsilence(start, end, ranges)).toEqual({ hasSilence, hasNonSilence })
})
