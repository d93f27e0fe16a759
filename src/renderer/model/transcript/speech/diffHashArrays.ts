import { findKept } from '../../../foundation/values/findKept'

type Hashes = readonly string[]

export const haveHashesChanged = (oldHashes: Hashes, newHashes: Hashes) =>
  oldHashes.length !== newHashes.length || oldHashes.some((hash, index) => hash !== newHashes[index])

/** The positions of the new list that were inserted or replaced, ascending. */
export function diffHashArrays(oldHashes: Hashes, newHashes: Hashes): number[] {
  // Equal ends are matched first: of two sentences with one text, the one that kept its place has the sound.
  let start = 0
  let [oldEnd, newEnd] = [oldHashes.length, newHashes.length]
  while (start < oldEnd && start < newEnd && oldHashes[start] === newHashes[start]) start++
  while (start < oldEnd && start < newEnd && oldHashes[oldEnd - 1] === newHashes[newEnd - 1]) {
    oldEnd--
    newEnd--
  }
  const positions = Array.from({ length: newEnd - start }, (_, index) => start + index)

  // The search grows with the square of the differences, so it is spared what only one list has.
  const inNew = new Set(newHashes.slice(start, newEnd))
  const oldShared = oldHashes.slice(start, oldEnd).filter(hash => inNew.has(hash))
  const inOld = new Set(oldShared)
  const candidates = positions.filter(position => inOld.has(newHashes[position]))
  const newShared = candidates.map(position => newHashes[position])
  const kept = new Set(findKept(oldShared, newShared).map(({ newIndex }) => candidates[newIndex]))
  return positions.filter(position => !kept.has(position))
}
