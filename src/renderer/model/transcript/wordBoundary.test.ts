import { expect, test } from 'vitest'
import { editRates } from '../../foundation/constants'
import { TranscriptItem } from './TranscriptItem'
import { VerboloTime } from './VerboloTime'
import { isAtWordBoundary } from './wordBoundary'

const at = (seconds: number) => VerboloTime.fromUserTime(seconds, editRates.flicksPerSecond)

test.each([
  [1.995, true],
  [2.005, true],
  [2.02, false],
])('the playhead at %s s is at the end of a word at 2 s: %s', (time, expected) => {
  const word = new TranscriptItem({ text: 'word', start: at(1), end: at(2) })
  expect(isAtWordBoundary({ items: [word] }, time)).toBe(expected)
})
