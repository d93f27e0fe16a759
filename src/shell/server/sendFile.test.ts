import { expect, test } from 'vitest'
import { readRange } from './sendFile'

test.each([
  [undefined, undefined],
  ['bytes=0-', { start: 0, end: 999 }],
  ['bytes=100-199', { start: 100, end: 199 }],
  ['bytes=900-5000', { start: 900, end: 999 }],
  ['bytes=-100', { start: 900, end: 999 }],
  ['bytes=-5000', { start: 0, end: 999 }],
  ['bytes=1000-', 'outside'],
  ['bytes=-', undefined],
  ['bytes=0-1,5-6', undefined],
])('the range %s', (header, expected) => {
  expect(readRange(header, 1000)).toEqual(expected)
})
