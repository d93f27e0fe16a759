import { expect, test } from 'vitest'
import { meterDbTicks } from '../constants'
import { createSectionalDbScaleMapping, dbToLevel, levelToDb } from './levels'

test('levels and decibels meet between silence and full scale', () => {
  expect([0.00001, 0.0001, 1].map(levelToDb)).toEqual([Number.NEGATIVE_INFINITY, -60, 0])
  expect([-60, -60.5, 0].map(dbToLevel)).toEqual([0.001, 0.00001, 1])
})

test('every section of a decibel axis takes the same share of it', () => {
  const { mapFromDb, mapToDb } = createSectionalDbScaleMapping(meterDbTicks)
  for (const [decibels, position] of [
    [-60, 0],
    [-55, 0.5 / 14],
    [-18, 8 / 14],
    [0, 1],
  ] as const) {
    expect(mapFromDb(decibels)._unsafeUnwrap()).toBeCloseTo(position, 12)
    expect(mapToDb(position)._unsafeUnwrap()).toBeCloseTo(decibels, 12)
  }
  for (const outside of [-60.1, 0.1]) {
    expect(mapFromDb(outside)._unsafeUnwrapErr()).toBe('input is not in range')
    expect(mapToDb(outside < 0 ? -0.01 : 1.01).isErr()).toBe(true)
  }
})
