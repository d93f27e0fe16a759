import { expect, test } from 'vitest'
import { at, speech } from '../model/transcript/testing/speech'
import { getAlignableChunks, getChunksForTranscriptProcessor, toAlignerInput } from './alignmentChunks'

test.each([
  ['a pause of half a second cuts', 'a 1 _ 0.5 b 1', ['0-1.25 a', '1.25-2.5 b']],
  ['a shorter one does not', 'a 1 _ 0.49 b 1', ['0-2.49 a … b']],
  ['of a long one, each side gets half a second', 'a 1 . 1 _ 3 b 1 _ 2', ['0-1.5 a', '4.5-6.5 … b']],
  ['the first word isn’t looked for in the music before it', '_ 9 . 0.2 _ 0.3 a 1', ['9-10.5 … . … a']],
  ['numbers stay with the next word', 'a 1 _ 2 7 1 _ 2 b 1 _ 2 8 1', ['0-1.5 a', '2.5-7.5 7 … b']],
  ['an accented letter is a word', 'a 1 _ 2 à 1', ['0-1.5 a', '2.5-4 à']],
  ['without letters there is nothing to align', '2024 1 _ 2 ! 1', []],
])('chunks: %s', (_name, description, expected) => {
  const items = speech(description)
  const segments = toAlignerInput(getAlignableChunks(items), items)
  expect(segments.map(({ start, end, text }) => `${start}-${end} ${text}`)).toEqual(expected)
})

test.each([
  ['a 2 _ 2 b 6 . 1 _ 1 c 8', ['0-4', '2-12', '10-20']],
  ['a 2 _ 1 b 17', ['0-20']],
  ['_ 2 a 2 _ 3 b 3', ['0-7', '4-20']],
  ['_ 20', ['0-20']],
])('the processor cuts "%s" into chunks that share their silences', (description, expected) => {
  const chunks = getChunksForTranscriptProcessor(speech(description), at(20))
  expect(chunks.map(chunk => `${chunk.startTime.userTime}-${chunk.endTime.userTime}`)).toEqual(expected)
})
