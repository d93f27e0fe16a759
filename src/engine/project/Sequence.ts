/**
 * An immutable list of values that each take up some width. Finding a value by its place, cutting the list and
 * joining two lists cost O(log n), and all versions share what they have in common: undo, copies and clones
 * of a project cost next to nothing.
 */
export class Sequence<T> {
  /**
   * Null for an empty sequence. Nodes are never changed once made, which is what lets versions
   * share them.
   */
  private readonly root: Node<T> | null

  private constructor(root: Node<T> | null) {
    this.root = root
  }

  static empty<T>(): Sequence<T> {
    return EMPTY
  }

  static of<T>(value: T, width: number): Sequence<T> {
    return new Sequence(node(null, value, width, null))
  }

  /**
   * Builds the tree directly in O(n). Values and widths belong together by index, so both lists
   * need the same length.
   */
  static from<T>(values: readonly T[], widths: readonly number[]): Sequence<T> {
    return values.length === 0 ? EMPTY : new Sequence(balanced(values, widths, 0, values.length))
  }

  get size(): number {
    return sizeOf(this.root)
  }

  get width(): number {
    return widthOf(this.root)
  }

  /**
   * Throws a RangeError unless the index is from 0 to `size` - 1.
   */
  valueAt(index: number): T {
    return nodeAt(this.root, index).value
  }

  /** Where the value at the index ends: the widths of all values up to it, its own included. */
  endAt(index: number): number {
    let end = 0
    let current = this.root
    let remaining = index
    while (current) {
      const before = sizeOf(current.left)
      if (remaining < before) {
        current = current.left
        continue
      }
      // Going right passes the whole left side and the node itself, so their widths are added here
      // and their count is taken off below. With widths 5, 3 and 4, index 1 gives 5 + 3 = 8.
      end += widthOf(current.left) + current.ownWidth
      if (remaining === before) return end
      remaining -= before + 1
      current = current.right
    }
    throw new RangeError(`No value at ${index} of ${this.size}`)
  }

  /**
   * With widths 5, 3 and 4 the values end at 5, 8 and 12: one ends before 8, and two end at or
   * before it. The count is also the index of the first value that doesn't qualify.
   */
  countEndingBefore(position: number): number {
    return countEnding(this.root, position, false)
  }

  countEndingAtOrBefore(position: number): number {
    return countEnding(this.root, position, true)
  }

  /** The first `count` values, and the others. */
  split(count: number): [Sequence<T>, Sequence<T>] {
    // Counts outside the sequence are cut to its ends, and no new nodes are needed there. Past
    // these two lines both parts hold at least one value.
    if (count <= 0) return [EMPTY, this]
    if (count >= this.size) return [this, EMPTY]
    const [left, right] = split(this.root, count)
    return [new Sequence(left), new Sequence(right)]
  }

  /**
   * When either side is empty, the other is returned itself, not a copy.
   */
  concat(other: Sequence<T>): Sequence<T> {
    if (!this.root) return other
    if (!other.root) return this
    return new Sequence(concat(this.root, other.root))
  }

  /**
   * Makes new nodes just on the path to the index and shares the others. The width may differ from
   * the old one, which moves all values behind it.
   */
  replace(index: number, value: T, width: number): Sequence<T> {
    return new Sequence(replace(this.root, index, value, width))
  }

  /** Visits the values in order, each with the place where it ends. */
  forEach(visit: (value: T, end: number, width: number) => void): void {
    visitAll(this.root, 0, visit)
  }

  /** Visits in any order what no sequence with the same `seen` has visited: for many versions that share a lot. */
  forEachUnseen(seen: Set<object>, visit: (value: T) => void): void {
    visitUnseen(this.root, seen, visit)
  }

  /** The same as `forEach` for those that touch the span: they end after `from` and begin before `to`. */
  forEachBetween(from: number, to: number, visit: (value: T, end: number, width: number) => void): void {
    visitBetween(this.root, 0, from, to, visit)
  }
}

/**
 * `ownWidth` belongs to the value alone; `size` and `width` cover the whole subtree, both sides
 * included. Searches by index or place rely on these totals to pass a side without entering it.
 */
interface Node<T> {
  readonly left: Node<T> | null
  readonly value: T
  readonly ownWidth: number
  readonly right: Node<T> | null
  readonly size: number
  readonly width: number
}

// biome-ignore lint/suspicious/noExplicitAny: one empty sequence serves every type
const EMPTY: Sequence<any> = new (Sequence as any)(null)

const sizeOf = (tree: Node<unknown> | null) => (tree ? tree.size : 0)
const widthOf = (tree: Node<unknown> | null) => (tree ? tree.width : 0)

/**
 * Works out the totals from the two sides, but doesn't balance: callers must pass sides that fit
 * together, or use `rebalanced` or `join`.
 */
function node<T>(left: Node<T> | null, value: T, ownWidth: number, right: Node<T> | null): Node<T> {
  return {
    left,
    value,
    ownWidth,
    right,
    size: sizeOf(left) + 1 + sizeOf(right),
    width: widthOf(left) + ownWidth + widthOf(right),
  }
}

function nodeAt<T>(tree: Node<T> | null, index: number): Node<T> {
  let current = tree
  let remaining = index
  while (current) {
    const before = sizeOf(current.left)
    if (remaining === before) return current
    if (remaining < before) current = current.left
    else {
      remaining -= before + 1
      current = current.right
    }
  }
  throw new RangeError(`No value at ${index} of ${sizeOf(tree)}`)
}

/**
 * Relies on widths that aren't negative, so that ends never decrease from one value to the next.
 * Values of width 0 can share an end; `orAt` then decides for all of them together.
 */
function countEnding(tree: Node<unknown> | null, position: number, orAt: boolean): number {
  let count = 0
  let start = 0
  let current = tree
  while (current) {
    const end = start + widthOf(current.left) + current.ownWidth
    if (end < position || (orAt && end === position)) {
      count += sizeOf(current.left) + 1
      start = end
      current = current.right
    } else current = current.left
  }
  return count
}

/**
 * Takes the values from `from` to before `to`. Halving leaves sides that differ by at most one
 * value, so no rotation is needed.
 */
function balanced<T>(
  values: readonly T[],
  widths: readonly number[],
  from: number,
  to: number,
): Node<T> | null {
  if (from >= to) return null
  const middle = (from + to) >> 1
  return node(
    balanced(values, widths, from, middle),
    values[middle],
    widths[middle],
    balanced(values, widths, middle + 1, to),
  )
}

// A side may hold at most three times as many values as the other. With these two numbers a single or a
// double rotation always restores that; with many others it doesn't.
const HEAVIER = 3
const ROTATE_ONCE_BELOW = 2

/**
 * Repairs a node after one side has become slightly too heavy, with one single or double rotation.
 * Sides of very different size need `join`.
 */
function rebalanced<T>(left: Node<T> | null, value: T, width: number, right: Node<T> | null): Node<T> {
  const leftSize = sizeOf(left)
  const rightSize = sizeOf(right)
  // One value against none breaks the rule of three times, but no rotation could improve it.
  if (leftSize + rightSize < 2) return node(left, value, width, right)
  if (right && rightSize > HEAVIER * leftSize) {
    // The inner side is light enough to change parents as a whole. With 1 value on the left and 4
    // on the right, split 1 and 2, the new sides hold 3 and 2.
    if (sizeOf(right.left) < ROTATE_ONCE_BELOW * sizeOf(right.right)) {
      return node(node(left, value, width, right.left), right.value, right.ownWidth, right.right)
    }
    // Can't be null: `right` holds at least two values here, and an empty inner side would have
    // taken the single rotation above.
    const middle = right.left!
    return node(
      node(left, value, width, middle.left),
      middle.value,
      middle.ownWidth,
      node(middle.right, right.value, right.ownWidth, right.right),
    )
  }
  // The mirror image of the case above.
  if (left && leftSize > HEAVIER * rightSize) {
    if (sizeOf(left.right) < ROTATE_ONCE_BELOW * sizeOf(left.left)) {
      return node(left.left, left.value, left.ownWidth, node(left.right, value, width, right))
    }
    const middle = left.right!
    return node(
      node(left.left, left.value, left.ownWidth, middle.left),
      middle.value,
      middle.ownWidth,
      node(middle.right, value, width, right),
    )
  }
  return node(left, value, width, right)
}

/**
 * Joins two balanced trees of any size around a value. It goes down the inner edge of the heavier
 * tree until the sides fit, and rebalances on the way up. With 1 value left and 7 right, split 3
 * and 3, the value joins 1 and 3 to a node of 5, which then stands beside the other 3.
 */
function join<T>(left: Node<T> | null, value: T, width: number, right: Node<T> | null): Node<T> {
  if (right && HEAVIER * sizeOf(left) < right.size) {
    return rebalanced(join(left, value, width, right.left), right.value, right.ownWidth, right.right)
  }
  if (left && HEAVIER * sizeOf(right) < left.size) {
    return rebalanced(left.left, left.value, left.ownWidth, join(left.right, value, width, right))
  }
  return node(left, value, width, right)
}

function concat<T>(left: Node<T> | null, right: Node<T> | null): Node<T> | null {
  if (!left) return right
  if (!right) return left
  // `join` needs a value to stand between the trees, so the first one of the right tree is taken
  // out for it.
  const first = nodeAt(right, 0)
  return join(left, first.value, first.ownWidth, withoutFirst(right))
}

function withoutFirst<T>(tree: Node<T>): Node<T> | null {
  if (!tree.left) return tree.right
  // Taking a value out makes the left side lighter, so each node on the way back up may need a
  // rotation.
  return rebalanced(withoutFirst(tree.left), tree.value, tree.ownWidth, tree.right)
}

function split<T>(tree: Node<T> | null, count: number): [Node<T> | null, Node<T> | null] {
  if (!tree) return [null, null]
  const before = sizeOf(tree.left)
  // When the count equals the left size, the node's own value is the first of the second part.
  if (count <= before) {
    const [left, right] = split(tree.left, count)
    // What is left of a side can be far smaller than its neighbour, so `join` is needed here, not
    // `node`.
    return [left, join(right, tree.value, tree.ownWidth, tree.right)]
  }
  const [left, right] = split(tree.right, count - before - 1)
  return [join(tree.left, tree.value, tree.ownWidth, left), right]
}

function replace<T>(tree: Node<T> | null, index: number, value: T, width: number): Node<T> {
  if (!tree) throw new RangeError('No value to replace')
  const before = sizeOf(tree.left)
  // The number of values stays the same along the whole path, so the balance holds without
  // rotations.
  if (index === before) return node(tree.left, value, width, tree.right)
  if (index < before) {
    return node(replace(tree.left, index, value, width), tree.value, tree.ownWidth, tree.right)
  }
  return node(tree.left, tree.value, tree.ownWidth, replace(tree.right, index - before - 1, value, width))
}

/**
 * Returns the place where the subtree ends, which is where the next value begins.
 */
function visitAll<T>(
  tree: Node<T> | null,
  start: number,
  visit: (value: T, end: number, width: number) => void,
): number {
  if (!tree) return start
  const end = visitAll(tree.left, start, visit) + tree.ownWidth
  visit(tree.value, end, tree.ownWidth)
  return visitAll(tree.right, end, visit)
}

function visitBetween<T>(
  tree: Node<T> | null,
  start: number,
  from: number,
  to: number,
  visit: (value: T, end: number, width: number) => void,
): void {
  // The total width lets a subtree outside the span be skipped whole. Merely meeting at an edge
  // doesn't count: with widths 5, 3 and 4, the span from 5 to 8 visits just the second value.
  if (!tree || start >= to || start + tree.width <= from) return
  const ownStart = start + widthOf(tree.left)
  const end = ownStart + tree.ownWidth
  visitBetween(tree.left, start, from, to, visit)
  if (end > from && ownStart < to) visit(tree.value, end, tree.ownWidth)
  visitBetween(tree.right, end, from, to, visit)
}

function visitUnseen<T>(tree: Node<T> | null, seen: Set<object>, visit: (value: T) => void): void {
  // A node that was seen had its whole subtree visited too, and nodes never change, so the search
  // can stop here.
  if (!tree || seen.has(tree)) return
  seen.add(tree)
  visit(tree.value)
  visitUnseen(tree.left, seen, visit)
  visitUnseen(tree.right, seen, visit)
}
