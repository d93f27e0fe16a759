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
  const kept = new Set(findKept(oldShared, newShared).map(index => candidates[index]))
  return positions.filter(position => !kept.has(position))
}

/** A way through both lists: how far it has come in the old one, and its last run of equal entries in the new one. */
interface Path {
  readonly oldIndex: number
  readonly runStart: number
  readonly runEnd: number
  readonly before?: Path
}

/** Myers' difference: the positions of the new list that the shortest edit leaves alone. */
function findKept(oldList: Hashes, newList: Hashes): number[] {
  /** By diagonal, which is the old index less the new one. */
  const furthest = new Map<number, Path>()
  for (let edits = 0; ; edits++) {
    for (let diagonal = -edits; diagonal <= edits; diagonal += 2) {
      const [inserting, deleting] = [furthest.get(diagonal + 1), furthest.get(diagonal - 1)]
      const deletes = deleting && (!inserting || deleting.oldIndex >= inserting.oldIndex)
      let oldIndex = deletes ? deleting.oldIndex + 1 : (inserting?.oldIndex ?? 0)
      const runStart = oldIndex - diagonal
      while (oldIndex < oldList.length && oldList[oldIndex] === newList[oldIndex - diagonal]) oldIndex++
      const path = { oldIndex, runStart, runEnd: oldIndex - diagonal, before: deletes ? deleting : inserting }
      if (oldIndex >= oldList.length && path.runEnd >= newList.length) return listRuns(path)
      furthest.set(diagonal, path)
    }
  }
}

function listRuns(last: Path): number[] {
  const positions: number[] = []
  for (let path: Path | undefined = last; path; path = path.before) {
    for (let position = path.runStart; position < path.runEnd; position++) positions.push(position)
  }
  return positions
}
