import { expect, test } from 'vitest'
import { word } from '../testing/speech'
import { isAtWordBoundary } from './wordBoundary'

test.each([
  [1.995, true],
  [2.005, true],
  [2.02, false],
])('the playhead at %s s is at the end of a word at 2 s: %s', (time, expected) => {
  expect(isAtWordBoundary({ items: [word('word', 1, 2)] }, time)).toBe(expected)
})
