import { expect, test } from 'vitest'
import { TranscriptItem } from '../TranscriptItem'
import { VerboloTime } from '../VerboloTime'
import { diffHashArrays } from './diffHashArrays'
import { splitTranscriptIntoBatches, transcriptItemsToString } from './sentenceBatches'

const time = VerboloTime.fromEditTime(0, 1)

test.each([
  ['Hello world . How are you ?', ['Hello world.', 'How are you?']],
  ['Well , so … this : yes! No', ['Well, so … this : yes!', 'No']],
  ['Hello %GAP %GAP world', ['Hello', '_', '_', 'world']],
  ['%EDIT_PLACEHOLDER Hi. %EDIT_PLACEHOLDER', ['Hi.', '']],
])('the sentences of "%s"', (texts, expected) => {
  const items = texts.split(' ').map(text => new TranscriptItem({ text, start: time, end: time }))
  const batches = splitTranscriptIntoBatches(items)
  expect(batches.map(batch => (batch[0].isGap ? '_' : transcriptItemsToString(batch)))).toEqual(expected)
})

test.each([
  ['abc', 'abc', []],
  ['abc', 'ac', []],
  ['', 'ab', [0, 1]],
  ['abc', 'axc', [1]],
  ['ba', 'aa', [0]],
  ['abcd', 'xbcya', [0, 3, 4]],
  ['abcdef', 'fabdec', [0, 5]],
])('from the sentences "%s" to "%s"', (oldHashes, newHashes, expected) => {
  expect(diffHashArrays([...oldHashes], [...newHashes])).toEqual(expected)
})
