import { expect, test } from 'vitest'
import { isMadeUp } from './isMadeUp'

test.each([
  ['speech', 0.1, -1.5, 'he is not ill disposed', false],
  ['half a sentence', 0.64, -0.51, 'de una cuñada por otra', false],
  ['a cough', 0.5, -1.5, 'Oh !', true],
  ['music', 0.9, -2.1, 'Das ist ein ganzes Problem .', true],
  ['a chord', 0.89, -0.66, 'S W R 2020', true],
  ['a hum', 0.93, -0.27, 'TV GELDERLAND 2021 .', true],
  ['a laugh', 0.79, -0.21, 'ha , ha , ha , ha', true],
])('%s', (_, chanceOfSilence, confidence, text, expected) => {
  const words = text.split(' ')
  const tokens = words.map(word => words.indexOf(word))
  const written = { tokens, confidence, isEndless: false, firstScores: new Float32Array() }
  expect(isMadeUp(chanceOfSilence, written, text)).toBe(expected)
})
