import { expect, test } from 'vitest'
import { at, show, speech, units } from '../../model/transcript/testing/speech'
import { adjustWordsToFitWithinSilence } from './adjustWordsToFitWithinSilence'

test.each([
  ['a number keeps its times', ', 1 1455 2 . 1 _ 4', 0.5, 8, ', 0.5-1|1455 1-3|. 3-5.5|_ 5.5-8'],
  ['the last one too', '_ 2 1455 1', 0, 6, '_ 0-2|1455 2-3'],
  ['where the word before it ends late, only its start moves', '1455 2 _ 4', 0.5, 6, '1455 0.5-2|_ 2-6'],
  [
    'where that word has taken most of its time, it keeps its length',
    '1455 2 _ 4',
    1.5,
    6,
    '1455 1.5-3.5|_ 3.5-6',
  ],
  ['so it does before the next word', '_ 4 1455 2', 0, 4.5, '_ 0-2.5|1455 2.5-4.5'],
  ['two without enough room get shorter alike', '20 2 _ 1 30 1', 4, 5.5, '20 4-5|_ 5-5|30 5-5.5'],
  ['and begin no edit unit too early', '20 2 7 1', 3, 4, '20 3-3.667|7 3.667-4'],
])('%s', (_name, items, start, end, expected) => {
  const placed = adjustWordsToFitWithinSilence(speech(items), at(start), at(end))
  expect(show(placed).join('|')).toBe(expected)
  expect(placed[0].start.editTime).toBe(units(start))
})
