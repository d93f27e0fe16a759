import { expect, test } from 'vitest'
import { getPeak, rootMeanSum } from './sampleLevels'

test('levels pass over what is no number', () => {
  const values = [0.2, Number.NaN, -0.7]
  expect([getPeak(values), getPeak(values, 0, 2), getPeak(values, 3), getPeak(values, 2, 9)]).toEqual([
    0.7, 0.2, 0, 0.7,
  ])
  expect([rootMeanSum([0.09, Number.NaN, 0.41]), rootMeanSum([Number.NaN], 3)]).toEqual([0.5, 3])
})
