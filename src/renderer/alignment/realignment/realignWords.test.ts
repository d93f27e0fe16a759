/*
 * Drives the realignment with short texts and writes the aligner's answers as strings, then
 * compares the resulting times or the error. `realign` builds the items and the aligned words and
 * checks that the items' ids survive in order. The tables cover answers that fit and answers that
 * must throw, and the last test counts edit units where silence is scarce.
 */
import { expect, test } from 'vitest'
import { at, editRate, show, word } from '../../model/transcript/testing/speech'
import { realignWordsPreservingSilenceWords } from './realignWords'

/** The answer is given as "text start end, text start end". */
function realign(text: string, answer: string) {
  const items = text.split(' ').map((text, index) => word(text === '_' ? '' : text, index, index + 1))
  const words = answer.split(', ').map(entry => {
    // A time such as `none` becomes NaN here, which is how the table of failures gets a time that
    // is no number.
    const [text, start, end] = entry.split(' ')
    return { text, start: Number(start), end: Number(end) }
  })
  const realigned = realignWordsPreservingSilenceWords(at(0), at(9), items, words)
  expect(realigned.map(item => item.id)).toEqual(items.map(item => item.id))
  return realigned
}

// In `a-b-c`, the unknown word stands for `b`, and `c` is then passed over without using up `go`,
// so the item spans 1 to 3. The overlap of 0.0009 seconds is below the allowance and is cut back
// to 2.
test.each([
  [
    'Hello , _ 2024 café .',
    'hello 1 2, <eps> 2 5, café 5 6',
    'Hello 1-2|, 2-2.5|_ 2.5-3|2024 3-4|café 5-6|. 6-9',
  ],
  ["don't go", 'don 1 2, t 2 3, go 3 4', "don't 1-3|go 3-4"],
  ["don't rock-n-roll", "don't 1 2, rock-n-roll 2 5", "don't 1-2|rock-n-roll 2-5"],
  ["don't go", 'dont 1 2, go 3 4', "don't 1-2|go 3-4"],
  [`'no'" go`, `'no'" 1 2, go 3 4`, `'no'" 1-2|go 3-4`],
  ['mid-2024 Zyx go', 'mid-2024 1 2, <unk> 2 3, go 3 4', 'mid-2024 1-2|Zyx 2-3|go 3-4'],
  ['a-b-c go', 'a 1 2, <unk> 2 3, go 3 4', 'a-b-c 1-3|go 3-4'],
  ['a b', 'a 1 2.0009, b 2 3', 'a 1-2|b 2-3'],
])('"%s" takes the times "%s"', (text, answer, expected) => {
  expect(show(realign(text, answer)).join('|')).toBe(expected)
})

// Each answer breaks one rule. An overlap of 0.001 seconds is already too much, and 9.1 lies past
// the range's end at 9. In the last row `a` has no length, so it can't give up an edit unit for
// the comma.
test.each([
  ['a b', 'a 1 2', 'Missing aligner results. There should have been 2 aligned words, but there are only 1'],
  ['hello', 'yellow 1 2', "Aligned word 'yellow' does not match existing word 'hello'"],
  ['a b', 'a 1 2.001, b 2 3', 'Overlapping aligned word timing'],
  ['a', 'a 1 none', 'Overlapping aligned word timing'],
  ['a', 'a 1 9.1', 'Overlapping aligned word timing'],
  ["don't", 'don 1 2', 'Went out of bound'],
  ["don't", 'don 1 2, key 2 3', 'Input word token t does not match aligned word key'],
  ['a , b', 'a 1 1, b 1 2', 'not enough room to insert 1 non-aligned words'],
])('"%s" is not changed by the answer "%s"', (text, answer, message) => {
  expect(() => realign(text, answer)).toThrow(message)
})

// Four items lie between `a` and `b`, so 0 and 2 units force `a` to give up some of its end, 4 is
// just enough, and 5 and 10 leave room to spare.
test.each([0, 2, 4, 5, 10])('marks and a number fill %i edit units, and each keeps one', units => {
  const items = realign('_ a . 7 . _ b !', `a 0 1, b ${1 + units / editRate} 9`)
  // `b` keeps its start even when room is lacking, because the units are taken from the item
  // before the gap.
  expect([items[0].start.editTime, items[6].start.editTime, items[7].end.editTime]).toEqual([
    0,
    editRate + units,
    9 * editRate,
  ])
  items.forEach(({ start, end }, index) => {
    expect(end.editTime).toBeGreaterThan(start.editTime)
    expect(start.editTime).toBe(items[index - 1]?.end.editTime ?? 0)
  })
})
