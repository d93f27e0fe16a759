import { expect, test } from 'vitest'
import { seededRandom } from '../../testing/seededRandom'
import { Sequence } from './Sequence'

function contents(sequence: Sequence<string>): [string, number][] {
  const found: [string, number][] = []
  sequence.forEach((value, end) => {
    found.push([value, end])
  })
  return found
}

test('finds values by their place', () => {
  const sequence = Sequence.from(['a', 'b', 'c'], [2, 0, 3])
  expect(contents(sequence)).toEqual([
    ['a', 2],
    ['b', 2],
    ['c', 5],
  ])
  expect([sequence.endAt(0), sequence.endAt(2), sequence.width]).toEqual([2, 5, 5])
  expect([0, 2, 3, 5].map(at => sequence.countEndingBefore(at))).toEqual([0, 0, 2, 2])
  expect([0, 2, 3, 5].map(at => sequence.countEndingAtOrBefore(at))).toEqual([0, 2, 2, 3])
  expect(() => sequence.valueAt(3)).toThrow(RangeError)
})

test('tells how much two versions share at both ends, but for a few neighbours', () => {
  const numbers = Array.from({ length: 1000 }, (_, index) => index)
  const sequence = Sequence.from(numbers, numbers)
  const [atStart, atEnd] = sequence.replace(500, -1, 9).countShared(sequence)
  expect(atStart).toBeLessThanOrEqual(500)
  expect(atEnd).toBeLessThanOrEqual(499)
  expect(atStart + atEnd).toBeGreaterThan(900)
  expect(sequence.countShared(sequence)).toEqual([1000, 0])
})

test('stays right and shallow through random cuts, and leaves earlier versions alone', () => {
  const random = seededRandom()
  let sequence = Sequence.from(
    Array.from({ length: 2000 }, (_, index) => `${index}`),
    Array.from({ length: 2000 }, () => 1),
  )
  let model = contents(sequence).map(([value]) => value)
  const versions: [Sequence<string>, string[]][] = []
  for (let round = 0; round < 3000; round++) {
    const from = random.below(sequence.size + 1)
    const to = from + random.below(Math.min(5, sequence.size - from + 1))
    const [before, rest] = sequence.split(from)
    const [middle, after] = rest.split(to - from)
    const turn = round % 3
    sequence = turn === 0 ? before.concat(after) : turn === 1 ? after.concat(before) : rest.concat(before)
    if (turn === 2) sequence = sequence.concat(middle)
    const [start, cut, end] = [model.slice(0, from), model.slice(from, to), model.slice(to)]
    model =
      turn === 0 ? [...start, ...end] : turn === 1 ? [...end, ...start] : [...cut, ...end, ...start, ...cut]
    if (round % 500 === 0) versions.push([sequence, model])
  }
  versions.push([sequence, model])
  for (const [version, values] of versions) {
    expect(contents(version)).toEqual(values.map((value, index) => [value, index + 1]))
    expect(depthOf(version)).toBeLessThanOrEqual(2.5 * Math.log2(version.size + 1))
  }
})

function depthOf(sequence: Sequence<string>): number {
  type Tree = { left: Tree; right: Tree } | null
  const depth = (tree: Tree): number => (tree ? 1 + Math.max(depth(tree.left), depth(tree.right)) : 0)
  return depth((sequence as unknown as { root: Tree }).root)
}
