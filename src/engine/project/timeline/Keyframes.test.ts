import { expect, test } from 'vitest'
import { Keyframes } from './Keyframes'

test.each([
  ['between others', [3, 4, 6]],
  ['at the end', [10, 12]],
  ['over others', [2, 7, 9]],
  ['at the time of one', [7]],
  ['in disorder, and twice at one time', [6, 4, 4, 20]],
  ['none', []],
])('adds many keyframes as one by one: %s', (_, times) => {
  const old = Keyframes.from([0, 2, 7, 9], ['a', 'b', 'c', 'd'])
  const values = times.map((_, index) => `new ${index}`)
  const list = (keyframes: Keyframes<string>) => [keyframes.times(), keyframes.values()]
  const oneByOne = times.reduce((all, time, index) => all.with(time, values[index]), old)
  expect(list(old.withAll(times, values))).toEqual(list(oneByOne))
})
