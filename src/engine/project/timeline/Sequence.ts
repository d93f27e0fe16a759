/**
 * An immutable list of values that each take up some width. Finding a value by its place, cutting the list and
 * joining two lists cost O(log n), and all versions share what they have in common: undo, copies and clones
 * of a project cost next to nothing.
 */
export class Sequence<T> {
  private readonly root: Tree<T>

  private constructor(root: Tree<T>) {
    this.root = root
  }

  static empty<T>(): Sequence<T> {
    return EMPTY
  }

  static of<T>(value: T, width: number): Sequence<T> {
    return new Sequence(node(null, chunk([value], [width]), null))
  }

  static from<T>(values: readonly T[], widths: readonly number[]): Sequence<T> {
    const chunks: Chunk<T>[] = []
    for (let start = 0; start < values.length; start += CHUNK_SIZE) {
      const end = start + CHUNK_SIZE
      chunks.push(chunk(values.slice(start, end), widths.slice(start, end)))
    }
    return chunks.length === 0 ? EMPTY : new Sequence(balanced(chunks, 0, chunks.length))
  }

  get size(): number {
    return sizeOf(this.root)
  }

  get width(): number {
    return widthOf(this.root)
  }

  valueAt(index: number): T {
    let current = this.root
    let remaining = index
    while (current) {
      const { values } = current.chunk
      const before = sizeOf(current.left)
      if (remaining < before) {
        current = current.left
        continue
      }
      remaining -= before
      if (remaining < values.length) return values[remaining]
      remaining -= values.length
      current = current.right
    }
    throw new RangeError(`No value at ${index} of ${this.size}`)
  }

  /** Where the value at the index ends: the widths of all values up to it, its own included. */
  endAt(index: number): number {
    let end = 0
    let current = this.root
    let remaining = index
    while (current) {
      const { values, widths, width } = current.chunk
      const before = sizeOf(current.left)
      if (remaining < before) {
        current = current.left
        continue
      }
      end += widthOf(current.left)
      remaining -= before
      if (remaining < values.length) {
        for (let place = 0; place <= remaining; place++) end += widths[place]
        return end
      }
      end += width
      remaining -= values.length
      current = current.right
    }
    throw new RangeError(`No value at ${index} of ${this.size}`)
  }

  countEndingBefore(position: number): number {
    return countEnding(this.root, end => end < position)
  }

  countEndingAtOrBefore(position: number): number {
    return countEnding(this.root, end => end <= position)
  }

  /** The first `count` values, and the others. */
  split(count: number): [Sequence<T>, Sequence<T>] {
    if (count <= 0) return [EMPTY, this]
    if (count >= this.size) return [this, EMPTY]
    const [left, right] = split(this.root, count)
    return [new Sequence(left), new Sequence(right)]
  }

  concat(other: Sequence<T>): Sequence<T> {
    if (!this.root) return other
    if (!other.root) return this
    return new Sequence(concat(this.root, other.root))
  }

  replace(index: number, value: T, width: number): Sequence<T> {
    return new Sequence(replace(this.root, index, value, width))
  }

  /** Visits the values in order, each with the place where it ends. */
  forEach(visit: Visit<T>): void {
    visitAll(this.root, 0, visit)
  }

  /** The same for those that touch the span: they end after `from` and begin before `to`. */
  forEachBetween(from: number, to: number, visit: Visit<T>): void {
    visitBetween(this.root, 0, from, to, visit)
  }

  /**
   * How many values at the start and at the end both lists share, with their widths. Compares only whole chunks, so a
   * few next to a difference count as different too.
   */
  countShared(other: Sequence<T>): [atStart: number, atEnd: number] {
    const own = chunksOf(this.root)
    const others = chunksOf(other.root)
    const count = Math.min(own.length, others.length)
    let [first, last, atStart, atEnd] = [0, 0, 0, 0]
    while (first < count && own[first] === others[first]) atStart += own[first++].values.length
    while (last < count - first && own[own.length - 1 - last] === others[others.length - 1 - last]) {
      atEnd += own[own.length - 1 - last++].values.length
    }
    return [atStart, atEnd]
  }

  /** Visits in any order what no sequence with the same `seen` has visited: for many versions that share a lot. */
  forEachUnseen(seen: Set<object>, visit: (value: T) => void): void {
    visitUnseen(this.root, seen, visit)
  }
}

type Visit<T> = (value: T, end: number, width: number) => void

// Neighbours share a chunk: that makes going through all of them several times faster than a node for each.
const CHUNK_SIZE = 32

interface Chunk<T> {
  readonly values: readonly T[]
  readonly widths: readonly number[]
  readonly width: number
}

interface Node<T> {
  readonly left: Tree<T>
  readonly chunk: Chunk<T>
  readonly right: Tree<T>
  /** How many nodes there are from here on. */
  readonly weight: number
  readonly size: number
  readonly width: number
}

type Tree<T> = Node<T> | null

// biome-ignore lint/suspicious/noExplicitAny: one empty sequence serves every type
const EMPTY: Sequence<any> = new (Sequence as any)(null)

const weightOf = (tree: Tree<unknown>) => (tree ? tree.weight : 0)
const sizeOf = (tree: Tree<unknown>) => (tree ? tree.size : 0)
const widthOf = (tree: Tree<unknown>) => (tree ? tree.width : 0)

function chunk<T>(values: readonly T[], widths: readonly number[]): Chunk<T> {
  let width = 0
  for (const own of widths) width += own
  return { values, widths, width }
}

function node<T>(left: Tree<T>, chunk: Chunk<T>, right: Tree<T>): Node<T> {
  return {
    left,
    chunk,
    right,
    weight: weightOf(left) + 1 + weightOf(right),
    size: sizeOf(left) + chunk.values.length + sizeOf(right),
    width: widthOf(left) + chunk.width + widthOf(right),
  }
}

function balanced<T>(chunks: readonly Chunk<T>[], from: number, to: number): Tree<T> {
  if (from >= to) return null
  const middle = (from + to) >> 1
  return node(balanced(chunks, from, middle), chunks[middle], balanced(chunks, middle + 1, to))
}

function chunksOf<T>(tree: Tree<T>, chunks: Chunk<T>[] = []): Chunk<T>[] {
  if (!tree) return chunks
  chunksOf(tree.left, chunks)
  chunks.push(tree.chunk)
  return chunksOf(tree.right, chunks)
}

function countEnding(tree: Tree<unknown>, counts: (end: number) => boolean): number {
  let count = 0
  let start = 0
  let current = tree
  while (current) {
    const { widths, width } = current.chunk
    const chunkStart = start + widthOf(current.left)
    if (counts(chunkStart + width)) {
      count += sizeOf(current.left) + widths.length
      start = chunkStart + width
      current = current.right
    } else if (current.left && !counts(chunkStart)) current = current.left
    else {
      count += sizeOf(current.left)
      let end = chunkStart
      for (const own of widths) {
        end += own
        if (!counts(end)) return count
        count++
      }
    }
  }
  return count
}

// A side may hold at most three times as many nodes as the other. With these two numbers a single or a double
// rotation always restores that; with many others it doesn't.
const HEAVIER = 3
const ROTATE_ONCE_BELOW = 2

function rebalanced<T>(left: Tree<T>, chunk: Chunk<T>, right: Tree<T>): Node<T> {
  if (weightOf(left) + weightOf(right) < 2) return node(left, chunk, right)
  if (right && right.weight > HEAVIER * weightOf(left)) {
    if (weightOf(right.left) < ROTATE_ONCE_BELOW * weightOf(right.right)) {
      return node(node(left, chunk, right.left), right.chunk, right.right)
    }
    const middle = right.left!
    return node(node(left, chunk, middle.left), middle.chunk, node(middle.right, right.chunk, right.right))
  }
  if (left && left.weight > HEAVIER * weightOf(right)) {
    if (weightOf(left.right) < ROTATE_ONCE_BELOW * weightOf(left.left)) {
      return node(left.left, left.chunk, node(left.right, chunk, right))
    }
    const middle = left.right!
    return node(node(left.left, left.chunk, middle.left), middle.chunk, node(middle.right, chunk, right))
  }
  return node(left, chunk, right)
}

function join<T>(left: Tree<T>, chunk: Chunk<T>, right: Tree<T>): Node<T> {
  if (right && HEAVIER * weightOf(left) < right.weight) {
    return rebalanced(join(left, chunk, right.left), right.chunk, right.right)
  }
  if (left && HEAVIER * weightOf(right) < left.weight) {
    return rebalanced(left.left, left.chunk, join(left.right, chunk, right))
  }
  return node(left, chunk, right)
}

function concat<T>(left: Node<T>, right: Node<T>): Node<T> {
  const last = outermost(left, 'right').chunk
  const first = outermost(right, 'left').chunk
  const rest = withoutFirst(right)
  if (last.values.length + first.values.length > CHUNK_SIZE) return join(left, first, rest)
  const merged = chunk([...last.values, ...first.values], [...last.widths, ...first.widths])
  return join(withoutLast(left), merged, rest)
}

function outermost<T>(tree: Node<T>, side: 'left' | 'right'): Node<T> {
  let current = tree
  for (let next = current[side]; next; next = current[side]) current = next
  return current
}

function withoutFirst<T>(tree: Node<T>): Tree<T> {
  return tree.left ? rebalanced(withoutFirst(tree.left), tree.chunk, tree.right) : tree.right
}

function withoutLast<T>(tree: Node<T>): Tree<T> {
  return tree.right ? rebalanced(tree.left, tree.chunk, withoutLast(tree.right)) : tree.left
}

function split<T>(tree: Tree<T>, count: number): [Tree<T>, Tree<T>] {
  if (!tree) return [null, null]
  const { values, widths } = tree.chunk
  const own = count - sizeOf(tree.left)
  if (own <= 0) {
    const [left, right] = split(tree.left, count)
    return [left, join(right, tree.chunk, tree.right)]
  }
  if (own >= values.length) {
    const [left, right] = split(tree.right, own - values.length)
    return [join(tree.left, tree.chunk, left), right]
  }
  return [
    join(tree.left, chunk(values.slice(0, own), widths.slice(0, own)), null),
    join(null, chunk(values.slice(own), widths.slice(own)), tree.right),
  ]
}

function replace<T>(tree: Tree<T>, index: number, value: T, width: number): Node<T> {
  if (!tree) throw new RangeError('No value to replace')
  const { values, widths } = tree.chunk
  const own = index - sizeOf(tree.left)
  if (own < 0) return node(replace(tree.left, index, value, width), tree.chunk, tree.right)
  if (own >= values.length) {
    return node(tree.left, tree.chunk, replace(tree.right, own - values.length, value, width))
  }
  return node(tree.left, chunk(values.with(own, value), widths.with(own, width)), tree.right)
}

function visitAll<T>(tree: Tree<T>, start: number, visit: Visit<T>): number {
  if (!tree) return start
  const { values, widths } = tree.chunk
  let end = visitAll(tree.left, start, visit)
  for (let index = 0; index < values.length; index++) {
    end += widths[index]
    visit(values[index], end, widths[index])
  }
  return visitAll(tree.right, end, visit)
}

function visitBetween<T>(tree: Tree<T>, start: number, from: number, to: number, visit: Visit<T>): void {
  if (!tree || start >= to || start + tree.width <= from) return
  const { values, widths } = tree.chunk
  visitBetween(tree.left, start, from, to, visit)
  let end = start + widthOf(tree.left)
  for (let index = 0; index < values.length && end < to; index++) {
    end += widths[index]
    if (end > from) visit(values[index], end, widths[index])
  }
  visitBetween(tree.right, end, from, to, visit)
}

function visitUnseen<T>(tree: Tree<T>, seen: Set<object>, visit: (value: T) => void): void {
  if (!tree || seen.has(tree)) return
  seen.add(tree)
  if (!seen.has(tree.chunk)) tree.chunk.values.forEach(visit)
  seen.add(tree.chunk)
  visitUnseen(tree.left, seen, visit)
  visitUnseen(tree.right, seen, visit)
}
