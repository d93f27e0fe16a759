import { expect, test } from 'vitest'
import { findMissedSpeech } from './missedSpeech'

const span = (start: number, end: number) => ({ start, end })
const words = [span(0.2, 1), span(1, 2), span(4, 5)]

test.each([
  ['nothing, where the words leave only a pause', [span(0, 2.1), span(3.9, 5.1)], []],
  ['nothing for a dragged sound', [span(0, 2.6), span(3.9, 5.1)], []],
  [
    'a lost sentence between two',
    [span(0, 2.1), span(2.5, 3.5), span(3.9, 5.1)],
    [span(2, 2.1), span(2.5, 3.5), span(3.9, 4)],
  ],
  ['a lost end', [span(0, 2), span(4, 8)], [span(5, 8)]],
])('finds %s', (_name, spoken, missed) => {
  expect(findMissedSpeech(spoken, words)).toEqual(missed)
})
