/*
 * Checks that quoted sentences lead back to the times of their words, and that the comparison of
 * texts beneath it counts as expected.
 */
import { expect, test } from 'vitest'
import { diffStartsWithRemove, diffTranscripts, tokenize } from './diffTranscripts'
import { findStringStartTimes } from './findStringStartTimes'

const text = `Well , hello there . We can't bake … [...] good bread . Well hello there . The oven must be very hot before any of the loaves go in .`
/**
 * A token's time is its index, marks included: an expected 10 is the token "good".
 */
const words = text.split(' ').map((word, index) => ({ word, startTime: index, endTime: index + 1 }))

// A repeated quote gives 13 twice because the search resumes at the last match, not behind it. The
// misquoted sentence has one word removed and one added out of 14, so its similarity is about
// 0.86, above the threshold of 0.8.
test.each([
  ['other marks and case', ['WELL hello, there!', 'We cant bake – good bread'], [0, 5]],
  [
    'a repeated sentence after the last match',
    ['good bread', 'Well hello there', 'Well hello there'],
    [10, 13, 13],
  ],
  ['a sentence before the last match', ['The oven', "We can't bake good bread"], [17, 5]],
  ['one word in thirteen misquoted', ['The oven must be very hot before any of these loaves go in'], [17]],
  ['whole words first, and never the end of one', ['The', 'very h', 'ot before'], [17, 21, -1]],
  ['made-up and empty quotes', ['The oven should be rather hot', '?!', 'good bread'], [-1, -1, 10]],
])('finds %s', (_, quotes, startTimes) => {
  expect(findStringStartTimes(words, quotes)).toEqual(startTimes)
})

test('texts are compared token by token', () => {
  expect(tokenize("Café, don't\r\n 😀")).toEqual(['Café', ',', ' ', 'don', "'", 't', '\r\n', ' ', '😀'])
  expect(diffTranscripts('The Cat sat', 'the cat ran off')).toMatchObject({
    addedWords: 2,
    removedWords: 1,
    totalWords: 5,
  })
  const startsTooEarly = (window: string) => diffStartsWithRemove(diffTranscripts(window, 'the cat'))
  expect(['so the cat', 'cat', 'the dog'].map(startsTooEarly)).toEqual([true, false, false])
})
