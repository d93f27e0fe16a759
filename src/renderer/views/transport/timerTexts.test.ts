/*
 * Pins down how times are cut into text and when the countdown of a recording begins.
 */
import { expect, test } from 'vitest'
import { getRemainingTime, timeMsTextFromTime, timeTextFromTime } from './timerTexts'

test.each([
  [0, '00:00:00.000'],
  [1.001, '00:00:01.001'],
  [1.0049, '00:00:01.004'],
  [65.9, '00:01:05.900'],
  [3599.999, '00:59:59.999'],
  [3600, '01:00:00.000'],
  [360_000, '100:00:00.000'],
])('%d s read %s', (seconds, text) => {
  expect(timeTextFromTime(seconds) + timeMsTextFromTime(seconds)).toBe(text)
})

test.each([
  [1769.9, 1800, undefined],
  [1770, 1800, 30],
  [1801, 1800, 0],
  [5000, 0, undefined],
])(
  'after %d s of a recording with a limit of %d s the timer counts down from %s',
  (recorded, limit, shown) => {
    // The warning time is 30 s, so the countdown starts at exactly 1770 s and stays at 0 past the
    // limit.
    expect(getRemainingTime(recorded, limit, 30)).toBe(shown)
  },
)
