import type { MinMax } from './MediaLibrary'

/** Samples that one entry of the lowest level stands for. */
export const SAMPLES_PER_BLOCK = 64
/** Points that stand for fewer samples would look coarse: they are read from the samples. */
export const SHORTEST_RANGE = 96
const BLOCKS_PER_PARENT = 16

/**
 * The lowest and highest sample of every block of a sound, of every 16 blocks, of every 256 and so on, so that a whole
 * recording is drawn without reading it again. Half-size floats are enough for a drawing and keep an hour in 11 MB.
 */
export class MinMaxPyramid {
  /** Each level holds a minimum and a maximum in turn. */
  private readonly levels: Float16Array[]

  constructor(blocks: Float16Array) {
    this.levels = [blocks]
    for (let level = blocks; level.length > 2 * BLOCKS_PER_PARENT; ) {
      level = parentsOf(level)
      this.levels.push(level)
    }
  }

  /** Widens the range to whole blocks; 0 for a range without any. */
  readMinMax(first: number, end: number, result: MinMax): void {
    let from = Math.max(0, Math.floor(first / SAMPLES_PER_BLOCK))
    let to = Math.min(this.levels[0].length / 2, Math.ceil(end / SAMPLES_PER_BLOCK))
    if (from >= to) {
      result.min = result.max = 0
      return
    }
    result.min = Number.POSITIVE_INFINITY
    result.max = Number.NEGATIVE_INFINITY
    for (const level of this.levels) {
      // Only what doesn't fill a parent is read here; the parents stand for the rest.
      const firstParent = Math.ceil(from / BLOCKS_PER_PARENT)
      const endParent = Math.floor(to / BLOCKS_PER_PARENT)
      if (firstParent >= endParent || level === this.levels.at(-1)) {
        widen(result, level, from, to)
        return
      }
      widen(result, level, from, firstParent * BLOCKS_PER_PARENT)
      widen(result, level, endParent * BLOCKS_PER_PARENT, to)
      from = firstParent
      to = endParent
    }
  }
}

function parentsOf(level: Float16Array): Float16Array {
  const parents = new Float16Array(2 * Math.ceil(level.length / 2 / BLOCKS_PER_PARENT))
  const range: MinMax = { min: 0, max: 0 }
  for (let parent = 0; parent < parents.length / 2; parent++) {
    range.min = Number.POSITIVE_INFINITY
    range.max = Number.NEGATIVE_INFINITY
    const from = parent * BLOCKS_PER_PARENT
    widen(range, level, from, Math.min(from + BLOCKS_PER_PARENT, level.length / 2))
    parents[2 * parent] = range.min
    parents[2 * parent + 1] = range.max
  }
  return parents
}

function widen(range: MinMax, level: Float16Array, from: number, to: number): void {
  let { min, max } = range
  for (let index = 2 * from; index < 2 * to; index += 2) {
    if (level[index] < min) min = level[index]
    if (level[index + 1] > max) max = level[index + 1]
  }
  range.min = min
  range.max = max
}
