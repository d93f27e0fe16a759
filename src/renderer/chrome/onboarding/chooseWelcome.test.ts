/*
 * Checks which earlier versions make 2027.10.2 announce its news, and on which channels.
 */
import { expect, test } from 'vitest'
import { shouldShowWhatsNew } from './chooseWelcome'

test.each([
  ['2026.11.9', 'production', false, true],
  ['2027.9.0', 'production', false, true],
  ['2027.10.1', 'production', false, false],
  ['2027.11.0', 'production', false, false],
  ['2028.0.0', 'production', false, false],
  ['last year', 'production', false, false],
  ['2026.0.0', 'beta', false, false],
  ['2026.0.0', 'beta', true, true],
])(
  '2027.10.2 after %s in %s (asked for: %s) tells what is new: %s',
  (seen, channel, isAskedFor, expected) => {
    // Passing the app's version and channel replaces the default, so the result does not depend on
    // the build under test.
    expect(shouldShowWhatsNew(seen, isAskedFor, { version: '2027.10.2+77', channel })).toBe(expected)
  },
)
