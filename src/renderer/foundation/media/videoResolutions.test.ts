import { expect, test } from 'vitest'
import { determineBitRateInKb, findClosestResolution } from './videoResolutions'

test.each([
  [1920, 1080, 'high', 60, 15_000],
  [1920, 1080, 'high', 30, 12_000],
  [1080, 1920, 'high', 60, 15_000],
  [2560, 1440, 'medium', 30, 14_222.222],
  [1280, 800, 'medium', 60, 6_666.667],
  [160, 120, 'low', 24, 500],
] as const)(
  '%d × %d in %s quality at %d frames takes %d kbit/s',
  (width, height, quality, frames, expected) => {
    expect(determineBitRateInKb(quality, { width, height }, frames)).toBeCloseTo(expected, 2)
  },
)

test('halfway between two resolutions the smaller one counts', () => {
  expect(findClosestResolution(480, 400)).toBe('res240')
})
