import { beforeEach, expect, test } from 'vitest'
import { getLineSelectionBounds } from '../lines/lineSelectionBounds'
import { SectionGeometryUpdater } from '../lines/SectionGeometry'
import { getCursorTime } from '../lines/splitWordAtLetter'
import { Transcript } from '../Transcript'
import { measureFixedWidthLetters } from '../testing/fixedWidthLetters'
import { speech, units } from '../testing/speech'
import { getScriptingSelectionState, hasSelection, isCursorInSelectionRange } from './ScriptSelection'
import { SelectionManager } from './SelectionManager'
import type { ScriptPosition } from './scriptCursor'

measureFixedWidthLetters()

const transcript = new Transcript(speech('Hello 1 , 1 world 1'))
const manager = new SelectionManager(transcript)
const place = ([wordIndex, letterIndex]: number[]): ScriptPosition => ({ wordIndex, letterIndex })
const show = () => {
  const { selectionStart, selectionEnd, direction } = manager.scriptingSelection!
  return [selectionStart, selectionEnd]
    .map(({ wordIndex, letterIndex }) => `${wordIndex}:${letterIndex}`)
    .join(` ${direction} `)
}

beforeEach(() => manager.clearSelection())

test.each([
  [[0, 5], [2, 5], '1:0 ascending 2:5'],
  [[2, 5], [0, 5], '2:5 descending 1:0'],
  [[0, 0], [1, 0], '0:0 ascending 0:5'],
])('selecting from %o to %o takes a comma only when it lies inside', (start, end, expected) => {
  manager.setScriptingSelection(place(start), place(end))
  expect(show()).toBe(expected)
})

test('dragging back over the anchor turns the selection round', () => {
  manager.updateScriptingSelection(place([2, 2]), place([1, 0]))
  expect(show()).toBe('1:0 ascending 2:2')
  expect(manager.updateScriptingSelection(place([0, 1]), place([2, 2]))).toEqual(place([0, 1]))
  expect(show()).toBe('0:5 descending 0:1')
})

test('a drag that stays between a word and its mark selects nothing', () => {
  const [end, start] = [place([0, 5]), place([1, 0])]
  for (const [from, to] of [
    [end, end],
    [end, start],
    [start, end],
  ]) {
    manager.clearSelection()
    expect(manager.updateScriptingSelection(to, from)).toEqual(end)
    expect(hasSelection(manager.scriptingSelection)).toBe(false)
  }
})

test('a cursor between a word and its mark belongs to the word', () => {
  expect(manager.correctPositionForPunctuation(place([1, 0]), 'none')).toEqual(place([0, 5]))
  expect(manager.correctPositionForPunctuation(null, 'none')).toEqual(place([0, 0]))
})

test('asking how much is selected', () => {
  const selection = {
    selectionStart: place([0, 2]),
    selectionEnd: place([2, 4]),
    direction: 'ascending' as const,
  }
  const states = transcript.items.map((item, i) => getScriptingSelectionState(item, i, selection))
  expect(states).toEqual([
    { isSelected: false, partialSelection: { start: 0.4, end: 1 } },
    { isSelected: true },
    { isSelected: false, partialSelection: { start: 0, end: 0.8 } },
  ])
  expect(
    [
      [0, 1],
      [0, 2],
      [1, 0],
      [2, 4],
      [2, 5],
    ].map(at => isCursorInSelectionRange(place(at), selection)),
  ).toEqual([false, true, true, true, false])
  expect(hasSelection({ ...selection, selectionEnd: place([0, 2]) })).toBe(false)
})

test('the highlight covers the selected letters or the selected time of a line', () => {
  const sections = [{ startTime: 0, paragraphs: [[...transcript.items]] }]
  const [{ lines }] = new SectionGeometryUpdater().differentialUpdateSectionGeometries(sections, true, 500)
  const letters = {
    selectionStart: place([0, 2]),
    selectionEnd: place([2, 4]),
    direction: 'ascending' as const,
  }
  // "Hello" starts at 30, "world" behind the comma and its space at 98.
  expect(getLineSelectionBounds(lines[0], letters, null, true)).toEqual({ x0: 50, x1: 138 })
  expect(getLineSelectionBounds(lines[0], null, [units(0.5), units(9)], false)).toEqual({ x0: 55, x1: 152 })
  expect(getLineSelectionBounds(lines[0], null, [units(3), units(9)], false)).toBeNull()
})

test('a letter stands for a time', () => {
  const [hello] = transcript.items
  expect([0, 2, 5].map(letter => getCursorTime(hello, letter))).toEqual([0, units(0.4), units(1)])
})
