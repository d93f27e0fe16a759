import { expect, test } from 'vitest'
import { spellDigits } from './spellDigits'

test.each([
  ['4539-1278', 'en', ['4 5 3 9 1 2 7 8']],
  ['1-800-53', 'en', ['1 8 0 0 5 3', '1 8 oh oh 5 3', '1 8 hundred 5 3']],
  ['0148560715', 'fr', ['0 1 48 56 0 7 15']],
  ['9.9.6.3', 'es', ['9 9 6 3']],
  ['300', 'en', []],
  ['1,250', 'en', []],
])('%s in %s', (word, language, said) => {
  expect(spellDigits(word, language)).toEqual(said)
})
