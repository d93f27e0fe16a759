/*
 * Pins the rounding: one millisecond over a minute already reads as two minutes.
 */
import { expect, test } from 'vitest'
import { timeRemainingText } from './timeRemaining'

test.each([
  [-5000, 'About 1 minute remaining'],
  [60_000, 'About 1 minute remaining'],
  [60_001, 'About 2 minutes remaining'],
])('%i ms: %s', (remainingMs, text) => {
  expect(timeRemainingText(remainingMs)).toBe(text)
})
