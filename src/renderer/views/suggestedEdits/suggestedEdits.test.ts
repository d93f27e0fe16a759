/*
 * Checks how typed text changes the pause fields and the list of ignored repeats.
 */
import { expect, test } from 'vitest'
import { changePauseField } from './pauseFields'
import { addToFilter, limitTypedPhrase } from './repeatFilter'

test.each([
  ['upperBound', '0.5', '0.5 0.5'],
  ['upperBound', '-3', '3 1'],
  ['pauseDuration', '2.5', '2.5 2.5'],
  ['pauseDuration', '', '2 '],
] as const)('%s typed as "%s" gives "%s"', (name, typed, expected) => {
  // From 2 and 1, typing 0.5 as the upper bound leaves the pause longer than the bound, so both
  // become 0.5.
  const fields = changePauseField({ upperBound: '2', pauseDuration: '1' }, name, typed)
  expect(`${fields.upperBound} ${fields.pauseDuration}`).toBe(expected)
})

test.each([
  ['Today ', ['very', 'today']],
  ['no  No', ['today', 'very', 'no no']],
  ['um', ['today', 'very']],
  [' ', ['today', 'very']],
])('adding "%s" to the ignored repeats', (text, list) => {
  expect(addToFilter(['today', 'very'], text, 'en')).toEqual(list)
})

test('no fourth word can be begun', () => {
  // The blank after two words stays, because a third may follow.
  expect(['a b ', 'a b c', 'a b c '].map(limitTypedPhrase)).toEqual(['a b ', 'a b c', 'a b c'])
})
