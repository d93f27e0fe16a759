import type { EditTime } from '../../times'
import { Sequence } from './Sequence'

/**
 * An immutable set of keyframes, at most one per time (deletion points excepted). Each remembers only its distance
 * to the one before, so an edit near the start of hours of speech doesn't touch what comes later.
 */
export class Keyframes<T> {
  private readonly distances: Sequence<T>

  private constructor(distances: Sequence<T>) {
    this.distances = distances
  }

  static empty<T>(): Keyframes<T> {
    return EMPTY
  }

  static at<T>(time: EditTime, value: T): Keyframes<T> {
    return new Keyframes(Sequence.of(value, time))
  }

  /** The times must ascend. */
  static from<T>(times: readonly EditTime[], values: readonly T[]): Keyframes<T> {
    const distances = times.map((time, index) => (index === 0 ? time : time - times[index - 1]))
    return new Keyframes(Sequence.from(values, distances))
  }

  get size(): number {
    return this.distances.size
  }

  timeAt(index: number): EditTime {
    return this.distances.endAt(index)
  }

  valueAt(index: number): T {
    return this.distances.valueAt(index)
  }

  times(): EditTime[] {
    const times: EditTime[] = []
    this.forEach(time => {
      times.push(time)
    })
    return times
  }

  values(): T[] {
    const values: T[] = []
    this.forEach((_, value) => {
      values.push(value)
    })
    return values
  }

  /** The index of the last keyframe at or before the time, or -1. */
  indexInForceAt(time: EditTime): number {
    return this.distances.countEndingAtOrBefore(time) - 1
  }

  /** The index of the keyframe exactly at the time, or -1. */
  indexAt(time: EditTime): number {
    const index = this.indexInForceAt(time)
    return index >= 0 && this.timeAt(index) === time ? index : -1
  }

  has(time: EditTime): boolean {
    return this.indexAt(time) >= 0
  }

  get(time: EditTime): T | undefined {
    const index = this.indexAt(time)
    return index < 0 ? undefined : this.valueAt(index)
  }

  valueInForceAt(time: EditTime): T | undefined {
    const index = this.indexInForceAt(time)
    return index < 0 ? undefined : this.valueAt(index)
  }

  with(time: EditTime, value: T): Keyframes<T> {
    const index = this.indexAt(time)
    if (index >= 0) {
      if (this.valueAt(index) === value) return this
      const distance = time - (index === 0 ? 0 : this.timeAt(index - 1))
      return new Keyframes(this.distances.replace(index, value, distance))
    }
    const [before, after] = this.splitAt(time, 'after')
    return before.followedBy(time, Keyframes.at(0, value)).followedBy(time, after)
  }

  /** As `with` for each in turn, but where they come one after the other and nothing lies between, all at once. */
  withAll(times: readonly EditTime[], values: readonly T[]): Keyframes<T> {
    if (times.length === 0) return this
    const last = times[times.length - 1]
    const [before, rest] = this.splitAt(times[0], 'after')
    const [between, after] = rest.splitAt(last - times[0], 'before')
    const isGap = between.size === 0 && times.every((time, index) => index === 0 || time > times[index - 1])
    if (isGap) return before.followedBy(0, Keyframes.from(times, values)).followedBy(last, after)
    return times.reduce((all: Keyframes<T>, time, index) => all.with(time, values[index]), this)
  }

  without(time: EditTime): Keyframes<T> {
    if (!this.has(time)) return this
    const [before] = this.splitAt(time, 'after')
    const [, after] = this.splitAt(time, 'before')
    return before.followedBy(time, after)
  }

  /** What lies before the time, and what lies after it, timed from there; a keyframe exactly at it goes to `exact`. */
  splitAt(time: EditTime, exact: 'before' | 'after'): [Keyframes<T>, Keyframes<T>] {
    const count =
      exact === 'before' ? this.distances.countEndingAtOrBefore(time) : this.distances.countEndingBefore(time)
    const [before, after] = this.distances.split(count)
    return [new Keyframes(before), new Keyframes(after).shifted(before.width - time)]
  }

  /** From `start` to before `end`, timed from `start`. */
  between(start: EditTime, end: EditTime): Keyframes<T> {
    return this.splitAt(start, 'after')[1].splitAt(end - start, 'after')[0]
  }

  /** The same without what lies exactly at `start`. */
  inside(start: EditTime, end: EditTime): Keyframes<T> {
    return this.splitAt(start, 'before')[1].splitAt(end - start, 'after')[0]
  }

  /** These, then the others timed from `time`. */
  followedBy(time: EditTime, others: Keyframes<T>): Keyframes<T> {
    if (others.size === 0) return this
    return new Keyframes(this.distances.concat(others.shifted(time - this.distances.width).distances))
  }

  /** How many at the start are the same as the others', and how many at the end, though those may have moved. */
  countShared(others: Keyframes<T>): [atStart: number, atEnd: number] {
    return this.distances.countShared(others.distances)
  }

  /** `count` keyframes from an index on, with their times. */
  slice(index: number, count: number): Keyframes<T> {
    const start = index === 0 ? 0 : this.timeAt(index - 1)
    return new Keyframes(this.distances.split(index)[1].split(count)[0]).shifted(start)
  }

  /** Visits the keyframes after `from` and those up to the first one at or after `to`. */
  forEachBetween(from: EditTime, to: EditTime, visit: (time: EditTime, value: T) => void): void {
    this.distances.forEachBetween(from, to, (value, time) => {
      visit(time, value)
    })
  }

  forEachUnseen(seen: Set<object>, visit: (value: T) => void): void {
    this.distances.forEachUnseen(seen, visit)
  }

  forEach(visit: (time: EditTime, value: T) => void): void {
    this.distances.forEach((value, time) => {
      visit(time, value)
    })
  }

  private shifted(by: EditTime): Keyframes<T> {
    if (by === 0 || this.size === 0) return this
    const first = this.distances.valueAt(0)
    return new Keyframes(this.distances.replace(0, first, this.distances.endAt(0) + by))
  }
}

// biome-ignore lint/suspicious/noExplicitAny: one empty set serves every type
const EMPTY: Keyframes<any> = new (Keyframes as any)(Sequence.empty())
