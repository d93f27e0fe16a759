import { expect, test } from 'vitest'
import { mergeWords, splitOffPunctuation } from './recognizedWords'

const vendorWord = (punctuated: string, start: number, end: number) => ({
  word: punctuated.toLowerCase().replace(/\W+$/, ''),
  punctuated_word: punctuated,
  start,
  end,
})

test('two equal neighbours are one word when one of them is a splinter', () => {
  const torn = [vendorWord('The', 1, 1.02), vendorWord('the', 1.02, 1.5)]
  expect(mergeWords(torn)).toEqual([{ ...torn[0], end: 1.5 }])
  const repeated = [vendorWord('The', 1, 1.3), vendorWord('the', 1.3, 1.7)]
  expect(mergeWords(repeated)).toEqual(repeated)
  const empty = [vendorWord('The', 1, 1), vendorWord('the', 1, 1)]
  expect(mergeWords(empty)).toHaveLength(1)
})

test.each([
  ['Hello,', ['Hello', ',']],
  ['what?!', ['what', '?', '!']],
  ['3.14', ['3.14']],
  ['U.S.', ['U.S', '.']],
  ['.', ['', '.']],
])('%s', (punctuated, expected) => {
  expect(splitOffPunctuation([vendorWord(punctuated, 0, 1)], 'en-US').map(({ text }) => text)).toEqual(
    expected,
  )
})

test('a word without a time is refused', () => {
  expect(() => splitOffPunctuation([vendorWord('Hello', Number.NaN, 1)], 'en-US')).toThrow('has no time')
})

test('items follow one another without overlap', () => {
  const words = [vendorWord('Hello,', 0.5, 0.9), vendorWord('world.', 0.9, 1.4), vendorWord('Hm', 1.2, 1.2)]
  const times = splitOffPunctuation(words, 'en-US').map(({ start, end }) =>
    [start, end].map(t => t.toFixed(2)),
  )
  expect(times).toEqual([
    ['0.50', '0.90'],
    ['0.90', '0.91'],
    ['0.91', '1.40'],
    ['1.40', '1.41'],
    ['1.41', '1.42'],
  ])
})
