import { expect, test } from 'vitest'
import { followLevel, getGainSliderDb, getGainSliderValue, getMeterPosition, stepGain } from './meterScales'

test('a meter jumps up at once, and takes five seconds to fall', () => {
  expect(getMeterPosition(followLevel(-60, 1, 16))).toBe(1)
  expect(followLevel(0, 0, 1000)).toBeCloseTo(-11.8)
  expect(getMeterPosition(followLevel(0, 0, 5100))).toBe(0)
})

test.each([
  [Number.NEGATIVE_INFINITY, -1],
  [-60, 0],
  [0, 87.5],
  [6, 100],
])('a gain of %d dB stands at %d', (db, value) => {
  expect([getGainSliderValue(db), getGainSliderDb(value)]).toEqual([value, db])
})

test('keys lead out of silence, and not beyond the top', () => {
  expect([stepGain(Number.NEGATIVE_INFINITY, 1), stepGain(0, -1), stepGain(6, 1)]).toEqual([-60, -0.1, 6])
})
