import { expect, test } from 'vitest'
import { getWaveformPoints } from '../../../model/project/waveform/getWaveformPoints'
import { speech } from '../../../model/transcript/testing/speech'
import { getWaveformColors, getWordPath } from './lineWaveformShape'

test("a word's peaks are stretched to the place that it has now", async () => {
  const sound = { getSampleIndexFromTime: Math.trunc, getPeaks: async () => [0.5, 1] }
  const points = await getWaveformPoints(sound, 'id', 2, 20, 0, 1, 0)
  expect(getWordPath(points, { x: 30, width: 6 })).toBe('M30 20V10h3V0h3V20Z')
})

test('the selection wins over the active word, also inside a word, and a search fades the rest', () => {
  const words = speech('one 1 two 1 three 1')
  const items = words.map((word, i) => ({
    word,
    x: 100 * i,
    width: 100,
    leadingSpace: 0,
    trailingSpace: 0,
    displayText: '',
  }))
  const marks = { scriptingMode: false, selected: { x0: 50, x1: 150 }, activeId: words[0].id }
  const colors = getWaveformColors(items, {
    ...marks,
    foundWords: new Map(words.slice(0, 2).map(({ id }) => [id, 0])),
  })
  expect(colors.map(({ x, color, opacity }) => `${x} ${color} ${opacity.toFixed(2)}`)).toEqual([
    '0 white 0.30',
    '50 #FFC82E 1.00',
    '150 white 0.10',
    '200 white 0.02',
  ])
})
