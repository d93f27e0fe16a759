import { expect, test } from 'vitest'
import { getDisplayBoundsForTranscriptMatch } from './transcriptMatchBounds'

test.each([
  [1, 2, 'word', 0.3, 0.7],
  [0, 2, 'word', 0, 0.7],
  [1, 3, 'word', 0.3, 1],
  [0, 3, 'word', 0, 1],
  [0, 3, 'word.', 0, 1],
  [1, 4, '“word”', 0, 1],
  [1, 2, 'sea.', 0.3, 0.7],
  [1, 2, '[..]', 0.3, 0.7],
])(
  'letters %d to %d of "%s" run from %d to %d of its span',
  (matchStart, matchEnd, displayText, start, end) => {
    const bounds = getDisplayBoundsForTranscriptMatch({ item: { displayText }, matchStart, matchEnd }, 0, 1)
    expect([bounds.start, bounds.end]).toEqual([expect.closeTo(start), expect.closeTo(end)])
  },
)
