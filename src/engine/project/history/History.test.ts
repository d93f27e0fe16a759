import { expect, test } from 'vitest'
import { History } from './History'

function open(...states: string[]): History<string> {
  const history = new History('0')
  for (const state of states) history.change(state)
  return history
}

const shown = (history: History<string>) => `${history.undoCount} ${history.current} ${history.redoCount}`

test('steps back and forth, and forgets what was undone at the next change', () => {
  const history = open('a', 'b')
  history.undo()
  expect(shown(history)).toBe('1 a 1')
  history.redo()
  expect(shown(history)).toBe('2 b 0')
  history.undo()
  history.change('c')
  expect(shown(history)).toBe('2 c 0')
  for (let more = 0; more < 5; more++) history.undo()
  expect(shown(history)).toBe('0 0 2')
})

test('a reverted span leaves the history as it was, with what was rewritten meanwhile', () => {
  const history = open('a', 'b')
  history.undo()
  history.beginSpan()
  history.change('c')
  history.rewrite(state => state.toUpperCase())
  history.revertSpan()
  expect(history.endSpan()).toBe(false)
  expect(shown(history)).toBe('1 A 1')
  history.redo()
  expect(history.current).toBe('B')
})

test('a span is one step, and an empty one is none', () => {
  const history = open('a')
  history.beginSpan()
  history.change('b')
  history.change('c')
  expect(history.endSpan()).toBe(true)
  history.beginSpan()
  expect(history.endSpan()).toBe(false)
  expect(shown(history)).toBe('2 c 0')
  history.undo()
  expect(shown(history)).toBe('1 a 1')
})

test('an undo inside an open span does no harm', () => {
  const history = open('a', 'b')
  history.beginSpan()
  history.undo()
  expect(shown(history)).toBe('1 a 1')
  history.change('c')
  history.undo()
  expect(shown(history)).toBe('0 c 0')
  history.change('d')
  history.endSpan()
  expect(shown(history)).toBe('2 d 0')
  history.undo()
  expect(shown(history)).toBe('1 a 1')
})

test('a redo inside a span records nothing and keeps what else can be redone', () => {
  const history = open('a', 'b', 'c')
  history.undo()
  history.undo()
  history.beginSpan()
  history.redo()
  expect(history.endSpan()).toBe(false)
  expect(shown(history)).toBe('2 b 1')
})

test('the last two steps can become one', () => {
  const history = open('a', 'b', 'c')
  history.undo()
  history.combineLastSteps()
  expect(shown(history)).toBe('1 b 1')
  history.undo()
  expect(shown(history)).toBe('0 0 2')
})

test('keeps 500 steps, and none at a limit of 0', () => {
  const history = open(...Array.from({ length: 600 }, (_, index) => `${index}`))
  expect(shown(history)).toBe('500 599 0')
  history.beginSpan()
  history.change('last')
  expect(history.endSpan()).toBe(true)
  expect(history.undoCount).toBe(500)
  history.undo()
  history.setLimit(0)
  history.setLimit(500)
  expect(shown(history)).toBe('0 599 0')
})
