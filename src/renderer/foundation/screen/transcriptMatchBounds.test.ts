import { expect, test } from 'vitest'
import { getDisplayBoundsForTranscriptMatch } from './transcriptMatchBounds'

test.each([
  [1, 2, 0.3, 0.7],
  [0, 2, 0, 0.7],
  [1, 3, 0.3, 1],
  [0, 3, 0, 1],
])('letters %d to %d of "word" run from %d to %d of its span', (matchStart, matchEnd, start, end) => {
  const bounds = getDisplayBoundsForTranscriptMatch(
    { item: { displayText: 'word' }, matchStart, matchEnd },
    0,
    1,
  )
  expect([bounds.start, bounds.end]).toEqual([expect.closeTo(start), expect.closeTo(end)])
})
