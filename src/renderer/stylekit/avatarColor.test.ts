/*
 * Pins down the initials and colours derived from names, including blank, missing and emoji input,
 * with exact numbers, so that a change to the hash or hue formula shows up.
 */
import { describe, expect, test } from 'vitest'
import {
  generateHSLColorFromHash,
  generateNumberHashFromString,
  getDisplayTextFromUserDisplayName,
  getHSLCssColorFromString,
} from './avatarColor'

test.each([
  ['Alpha Beta', 'AB'],
  ['Alpha Beta Gamma', 'AG'],
  ['alpha', 'al'],
  ['a', 'a'],
  ['a.beta+news@example.org', 'ab'],
  ['Alpha ', 'A'],
  ['Alpha  Beta', 'AB'],
  ['🌵 Beta', '🌵B'],
  ['', ''],
  [undefined, ''],
])('the initials of %j are %j', (name, initials) => {
  expect(getDisplayTextFromUserDisplayName(name)).toBe(initials)
})

describe('the colour of a text', () => {
  test('follows from its hash', () => {
    expect(generateNumberHashFromString('abc')).toBe(96354)
    // 96354 becomes 9.6354 turns, and 360 × 9.6354 = 3468.744 rounds to 3469.
    expect(getHSLCssColorFromString('abc')).toBe('hsl(3469, 50%, 50%)')
    expect(getHSLCssColorFromString('Abc')).not.toBe(getHSLCssColorFromString('abc'))
    expect(getHSLCssColorFromString('')).toBe('transparent')
  })

  // The last row is the smallest 32-bit integer: its size 2147483648 gives 2.147483648 turns,
  // hence 773.
  test.each([
    [0, 0],
    [7, 2520],
    [-(2 ** 31), 773],
  ])('the hash %i has the hue %i', (hash, hue) => {
    expect(generateHSLColorFromHash(hash).h).toBe(hue)
  })

  test('a long text wraps around 32 bits', () => {
    // Recomputes the hash with BigInt, cutting to 32 bits at each step, as an independent check of
    // the shift arithmetic.
    expect(generateNumberHashFromString('a long text that does not fit')).toBe(
      [...'a long text that does not fit'].reduce(
        (h, c) => Number(BigInt.asIntN(32, BigInt(h) * 31n + BigInt(c.charCodeAt(0)))),
        0,
      ),
    )
  })
})
