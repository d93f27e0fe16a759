import { expect, test } from 'vitest'
import { getTrailingPunctuationCount, splitReplacementTextToWords } from './scriptText'

test.each([
  ['', ['%EDIT_PLACEHOLDER']],
  ['Hi there.\n\nNew line', ['Hi', 'there', '.\n\n', 'New', 'line']],
  ['wait…what', ['wait', '…', 'what']],
  ['one\r\ntwo\rthree\u2028four', ['one\r\n', 'two\n', 'three\n', 'four']],
  ['one.\u2028\ntwo', ['one', '.\n', 'two']],
  ['one\vtwo\fthree', ['one\n', 'two\n', 'three']],
  ['one.\u00a0 two\u00a0!\u00a0\r\n', ['one', '.', 'two\u00a0', '!\r\n']],
  ['10\u00a0km \u00a0 ', ['10\u00a0km']],
  ['one\n\n\n\ntwo', ['one\n\n', 'two']],
  ['one \ntwo', ['one', 'two']],
  ['no?!? 3.14 it’s U.S.', ['no', '?!?', '3.14', 'it’s', 'U.S', '.']],
  ['ScriptOnly_1.', ['ScriptOnly_1.']],
  ['\t\t', []],
  ['Name\tAge\t\tTown\t\n\tAnn\t 30', ['Name', 'Age', 'Town\n', 'Ann', '30']],
  [' \n \n\n ', []],
])('%j', (text, expected) => {
  expect(splitReplacementTextToWords(text)).toEqual(expected)
})

test.each([
  ['.', 0],
  ['...', 0],
  ['end.', 1],
  ['no?!?', 3],
])('%s ends with %d marks of its own', (text, count) => {
  expect(getTrailingPunctuationCount(text)).toBe(count)
})
