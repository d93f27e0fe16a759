import { expect, test } from 'vitest'
import { findMissedSpeech } from './missedSpeech'

const span = (start: number, end: number) => ({ start, end })

function say(text: string, from = 0, secondsPerWord = 0.3) {
  const timeOf = (index: number) => from + secondsPerWord * index
  return text.split(' ').map((text, index) => ({ text, start: timeOf(index), end: timeOf(index + 1) }))
}

/** The text lacks "he might even have been made amiable himself", which is said from 11.1 to 14.1 s. */
const strewn = {
  spoken: [span(6.6, 9.5), span(11.1, 14.1), span(15.7, 18.3)],
  words: [
    ...say('that as an example of fine typography,', 6.6, 0.41),
    { text: 'his', ...span(11.1, 11.3) },
    { text: 'mother,', ...span(11.6, 11.9) },
    { text: 'however,', ...span(12, 12.3) },
    { text: 'was', ...span(12.8, 13.4) },
    { text: 'a', ...span(13.4, 13.7) },
    { text: 'little', ...span(15.8, 16.9) },
    ...say('shy of the company for him', 16.9, 0.23),
  ],
}

test.each([
  [
    'nothing in a pause',
    [span(0, 0.9), span(3, 3.9)],
    [...say('have you ever'), ...say('seen the sea', 3)],
    [],
  ],
  ['nothing for a dragged sound', [span(0, 1.7)], say('have you ever'), []],
  ['nothing for a number', [span(0, 2)], [...say('in'), { text: '1455.', ...span(0.3, 2) }], []],
  ['nothing for a number in groups', [span(0, 1), span(2, 3.3)], [{ text: '555-2349.', ...span(0, 3) }], []],
  ['nothing for who speaks slowly', [span(0, 5)], say('have you ever seen the sea', 0, 0.8), []],
  ['a lost beginning', [span(0, 2.9)], say('seen the sea', 2), [0]],
  ['a lost end', [span(0, 3)], say('have you ever'), [0.9]],
  ['a lost end behind a pause', [span(0, 0.95), span(1.5, 4)], say('have you ever'), [1.5]],
  [
    'a short lost end behind a long word and a pause',
    [span(0, 1.4), span(2.5, 3.7)],
    [...say('nicht'), { text: 'gleichermaßen.', ...span(0.3, 1.4) }],
    [2.5],
  ],
  [
    'a lost beginning, with a word in the pause behind it',
    [span(0, 3), span(4, 4.3)],
    [...say('a', 3.2), ...say('sea', 4)],
    [0],
  ],
  ['a lost sentence, over which the words behind it are strewn', strewn.spoken, strewn.words, [12.3]],
])('finds %s', (_name, spoken, words, starts) => {
  expect(findMissedSpeech(spoken, words).map(({ start }) => +start.toFixed(3))).toEqual(starts)
})
