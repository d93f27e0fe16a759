import { expect, test } from 'vitest'
import { Transcript } from './Transcript'
import { at, show, speech, units, word } from './testing/speech'

const abc = () => new Transcript(speech('a 1 b 1 c 1'))

test('cleaning sorts, ends overlaps and lengthens what is too short', () => {
  const items = [word('c', 1.2, 2), word('b', 0.5, 0.505), word('a', 0, 1)]
  expect(show(new Transcript(items).items)).toEqual(['a 0-1', 'b 1-1.01', 'c 1.2-2'])
})

test('commas behind a filler go with it', () => {
  const { items } = new Transcript(speech('um 1 , 1 , 1 so 1 , 1'))
  expect(items.map(item => item.isHesitation)).toEqual([true, true, true, false, false])
})

test('saved items of one group are one word', () => {
  const saved = [
    { text: 'hel', start: 0, end: 0.5, lang: 'en-US', groupId: 'g' },
    { text: 'lo', start: 0.5, end: 1, lang: 'en-US', groupId: 'g' },
    { text: 'world', start: 1, end: 2, lang: 'en-US' },
  ]
  expect(show(Transcript.fromSavedItems(saved, 48_000).items)).toEqual(['hel 0-1', 'world 1-2'])
})

test('a ripple delete cuts the words at its edges and returns those inside', () => {
  const [rest, deleted] = abc().rippleDelete(0.5, 2.5)
  expect(show(rest.items)).toEqual(['a 0-0.5', 'c 0.5-1'])
  expect(show(deleted)).toEqual(['b 1-2'])
})

test.each([
  [1, 3, ['a 0-1', '_ 1-1.5', 'x 1.5-2.5', '_ 2.5-3', 'b 3-4', 'c 4-5']],
  [1.5, 3.5, ['a 0-1', 'b 1-1.5', '_ 1.5-2', 'x 2-3', '_ 3-3.5', 'b 3.5-4', 'c 4-5']],
  [1.995, 3.995, ['a 0-1', 'b 1-1.995', '_ 1.995-2.495', 'x 2.495-3.495', '_ 3.495-3.995', 'c 4-5']],
])('a ripple insert from %d to %d makes room', (start, end, expected) => {
  expect(show(abc().rippleInsert(start, end, true, [word('x', 0.5, 1.5)]).items)).toEqual(expected)
})

test('a section is replaced by items with project times, but none before it', () => {
  const replaced = abc().replaceSection(1, [word('x', 1, 1.5)], 2, true)
  expect(show(replaced.items)).toEqual(['a 0-1', 'x 1-1.5', '_ 1.5-2', 'c 2-3'])
  expect(() => abc().replaceSection(1, [word('x', 0.9, 1.5)], 2, true)).toThrow('negative start time')
})

test('splitting puts each piece into its part', () => {
  const parts = abc().split([0.5, 0.75, 2, 5])
  expect(parts.map(part => show(part.items))).toEqual([
    ['a 0-0.5'],
    ['a 0.5-0.75'],
    ['a 0.75-1', 'b 1-2'],
    ['c 2-3'],
    [],
  ])
})

test.each([
  [0.7, ['a 0-0.7', 'b 0.7-2', 'c 2-3']],
  [2.5, ['a 0-2.5', 'c 2.5-3']],
  [3, ['a 0-3']],
])('dragging the first word’s end to %d', (end, expected) => {
  const transcript = abc()
  expect(show(transcript.adjustWordBoundaryRight(transcript.first!, at(end)).items)).toEqual(expected)
})

test.each([
  [2.3, ['a 0-1', 'b 1-2.3', 'c 2.3-3']],
  [0.5, ['a 0-0.5', 'c 0.5-3']],
])('dragging the last word’s start to %d', (start, expected) => {
  const transcript = abc()
  expect(show(transcript.adjustWordBoundaryLeft(transcript.last!, at(start)).items)).toEqual(expected)
})

test('searches by time', () => {
  const transcript = abc()
  const text = (item?: { text: string }) => item?.text
  expect(text(transcript.findWordAtTime(1))).toBe('b')
  expect(text(transcript.findWordAtTime(99))).toBe('c')
  expect(text(transcript.findWordStartingBefore(1))).toBe('a')
  expect(text(transcript.findWordEndingBefore(2))).toBe('b')
  expect(show(transcript.findWords(0.5, 2))).toEqual(['b 1-2'])
  expect(show(transcript.findWords(0.5, 2, true))).toEqual(['a 0-1', 'b 1-2'])
})

test('marking silences keeps what stays the same', () => {
  const transcript = abc().doSilences([])
  expect(transcript.doSilences([])).toBe(transcript)
  const silenced = transcript.doSilences([{ start: units(0.5), end: units(2) }])
  expect(silenced.items.map(item => [item.hasSilence, item.hasNonSilence])).toEqual([
    [true, true],
    [true, false],
    [false, true],
  ])
  expect(silenced.last).toBe(transcript.last)
})
