import { expect, test } from 'vitest'
import {
  areClose,
  calculateProjection,
  getMiddleRange,
  roundToNDecimals,
  roundToTwoDecimals,
} from './numeric'

test('a projection stays within its target, whichever way it runs', () => {
  expect(calculateProjection(5, 0, 10, 0, 100)).toBe(50)
  expect(calculateProjection(15, 0, 10, 0, 100)).toBe(100)
  expect(calculateProjection(15, 0, 10, 100, 0)).toBe(0)
  expect(calculateProjection(2, 0, 10, 100, 0)).toBe(80)
  expect(calculateProjection(1, 0, 0, 3, 7)).toBe(7)
})

test('rounding lifts a half that is stored a little too low', () => {
  expect(roundToTwoDecimals(1.005)).toBe(1.01)
  expect(roundToNDecimals(-2.5, 0)).toBe(-2)
})

test('the tolerance itself is no longer close', () => {
  expect([areClose(1, 1.0019), areClose(1, 1.0021), areClose(0, 1, 1)]).toEqual([true, false, false])
})

test.each([
  [1, 10.5, 13.5],
  [4, 12, 12],
  [9, 12, 12],
  [0, 10, 14],
  [-1, 10, 14],
])('leaving %d of 10 to 14 takes out %d to %d', (remaining, rangeStart, rangeEnd) => {
  expect(getMiddleRange(10, 14, remaining)).toEqual({ rangeStart, rangeEnd })
})
