import { expect, test } from 'vitest'
import { speech } from '../testing/speech'
import { findMatchingItemGroups } from './findText'

const items = speech(
  'Hello 1 , 0.2 world 1 . 0.2 It’s 1 Élan 1 3.14 1 _ 1 日本語 1 U.S 1 . 0.1 aha 1 aha 1 aha 1 cafe\u0301 1 10\u00a0km 1 va? 1',
)

/** The matched letters of each group. */
const find = (text: string) =>
  findMatchingItemGroups(items, text).map(group =>
    group.map(({ item, matchStart, matchEnd }) => item.displayText.slice(matchStart, matchEnd + 1)).join('|'),
  )

test.each([
  ['hello, wor', ['Hello|,|wor']],
  ['hello world', []],
  ['world ', ['world']],
  [' world', ['world']],
  ['WORLD.', ['world|.']],
  ['o', ['o', 'o']],
  ['l', ['l', 'l', 'l']],
  ["it's élan", ['It’s|Élan']],
  ['it’s', ['It’s']],
  ['3.14', ['3.14']],
  ['本', ['本']],
  ['u.s.', ['U.S|.']],
  ['a a', ['a|a']],
  ['lan 3', ['lan|3']],
  ['va ?', ['va?']],
  ['caf\u00e9', ['cafe\u0301']],
  ['e\u0301lan', ['Élan']],
  ['cafe', []],
  ['10 km', ['10\u00a0km']],
  [' km', ['\u00a0km']],
  ['(', []],
  ['', []],
  ['  ', []],
])('searching "%s"', (text, expected) => {
  expect(find(text)).toEqual(expected)
})
