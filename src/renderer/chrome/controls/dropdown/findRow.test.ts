/*
 * Checks the row search of a dropdown without rendering anything: keys, typed letters and the
 * pause between words.
 */
import { expect, test } from 'vitest'
import { addLetter, findRowForKey, findRowForLetters } from './findRow'

/**
 * The heading and the disabled row cannot be chosen, so German counts as first and Esperanto as
 * last.
 */
const rows = [
  { id: 'heading', label: 'Languages', headerStyle: 'plain' },
  { id: 'none', label: 'None', disabled: true },
  { id: 'de', label: 'German' },
  { id: 'en-GB', label: 'English (UK)' },
  { id: 'en-US', label: 'English (US)' },
  { id: 'eo', label: 'Esperanto' },
]

test.each([
  ['ArrowDown', undefined, 'de'],
  ['ArrowDown', 'de', 'en-GB'],
  ['ArrowDown', 'eo', 'eo'],
  ['ArrowUp', undefined, 'eo'],
  ['ArrowUp', 'de', 'de'],
  ['Home', 'eo', 'de'],
  ['End', 'de', 'eo'],
  ['F5', 'de', undefined],
])('%s leads from %s to %s', (key, from, to) => {
  expect(findRowForKey(rows, from, key)?.id).toBe(to)
})

// From the last row, "eee" counts as one repeated letter: the search starts after that row, wraps
// round and finds en-GB.
test.each([
  ['e', 'de', 'en-GB'],
  ['e', 'en-GB', 'en-US'],
  ['eee', 'eo', 'en-GB'],
  ['en', 'en-GB', 'en-GB'],
  ['english (us', 'en-GB', 'en-US'],
  ['es', undefined, 'eo'],
  ['n', 'de', undefined],
])('"%s" leads from %s to %s', (letters, from, to) => {
  expect(findRowForLetters(rows, from, letters)?.id).toBe(to)
})

// 5500 is 500 ms after the first letter and joins it; 6500 is 1500 ms after, over the limit of
// 1000.
test('a letter after a pause begins a new word', () => {
  const first = addLetter({ text: '', time: 0 }, 'E', 5000)
  expect(addLetter(first, 's', 5500).text).toBe('es')
  expect(addLetter(first, 'g', 6500).text).toBe('g')
})
