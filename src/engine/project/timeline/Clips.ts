import type { EditLength, EditTime, EditUnits } from '../../times'
import { Sequence } from './Sequence'

/** A piece of media on the timeline. Without a source it is silence, or no picture. */
export interface Clip {
  /** The media's number in the project's table of sources. */
  readonly source: number | null
  /** Where the clip starts in its media. */
  readonly offset: EditTime
}

/** An immutable row of clips without holes between them. */
export class Clips<C extends Clip> {
  private readonly row: Sequence<C>

  private constructor(row: Sequence<C>) {
    this.row = row
  }

  static empty<C extends Clip>(): Clips<C> {
    return EMPTY
  }

  static of<C extends Clip>(clip: C, duration: EditLength): Clips<C> {
    return duration > 0 ? new Clips(Sequence.of(clip, duration)) : EMPTY
  }

  static from<C extends Clip>(clips: readonly C[], durations: readonly number[]): Clips<C> {
    return new Clips(Sequence.from(clips, durations))
  }

  get count(): number {
    return this.row.size
  }

  get duration(): EditUnits {
    return this.row.width
  }

  /** The index of the clip that plays at the time; `count` at the end. */
  indexAt(time: EditTime): number {
    return this.row.countEndingAtOrBefore(time)
  }

  clipAt(index: number): C {
    return this.row.valueAt(index)
  }

  endAt(index: number): number {
    return this.row.endAt(index)
  }

  splitAt(time: EditUnits): [Clips<C>, Clips<C>] {
    const index = this.indexAt(time)
    const [before, after] = this.row.split(index)
    const played = time - before.width
    if (played <= 0 || after.size === 0) return [new Clips(before), new Clips(after)]
    const clip = after.valueAt(0)
    const duration = after.endAt(0)
    return [
      new Clips(before.concat(Sequence.of(clip, played))),
      new Clips(after.replace(0, advanced(clip, played), duration - played)),
    ]
  }

  between(start: EditTime, end: EditTime): Clips<C> {
    return this.splitAt(start)[1].splitAt(end - start)[0]
  }

  /** Two clips that meet where they were once cut become one again. */
  followedBy(others: Clips<C>): Clips<C> {
    if (this.count === 0) return others
    if (others.count === 0) return this
    const last = this.row.valueAt(this.count - 1)
    const lastDuration = this.duration - (this.count === 1 ? 0 : this.row.endAt(this.count - 2))
    if (!isSame(advanced(last, lastDuration), others.row.valueAt(0))) {
      return new Clips(this.row.concat(others.row))
    }
    const joined = this.row.replace(this.count - 1, last, lastDuration + others.row.endAt(0))
    return new Clips(joined.concat(others.row.split(1)[1]))
  }

  /** The clips with a change to those between the two times. */
  changeBetween(start: EditTime, end: EditTime, change: (clip: C) => C): Clips<C> {
    const [before, rest] = this.splitAt(start)
    const [found, after] = rest.splitAt(end - start)
    let changed = before
    found.forEach((clip, from, to) => {
      changed = changed.followedBy(Clips.of(change(clip), to - from))
    })
    return changed.followedBy(after)
  }

  /** Visits the clips that play between the two times. */
  forEachBetween(
    from: EditTime,
    to: EditTime,
    visit: (clip: C, start: EditTime, end: EditTime) => void,
  ): void {
    this.row.forEachBetween(from, to, (clip, end, duration) => {
      visit(clip, end - duration, end)
    })
  }

  forEachUnseen(seen: Set<object>, visit: (value: C) => void): void {
    this.row.forEachUnseen(seen, visit)
  }

  forEach(visit: (clip: C, start: EditTime, end: EditTime) => void): void {
    this.row.forEach((clip, end, duration) => {
      visit(clip, end - duration, end)
    })
  }
}

// biome-ignore lint/suspicious/noExplicitAny: one empty row serves every kind of clip
const EMPTY: Clips<any> = new (Clips as any)(Sequence.empty())

/** The clip as it goes on after some time. A held frame stays where it is. */
function advanced<C extends Clip>(clip: C, by: EditLength): C {
  const held = 'held' in clip && clip.held === true
  return clip.source === null || held ? clip : { ...clip, offset: clip.offset + by }
}

function isSame<C extends Clip>(one: C, other: C): boolean {
  if (one === other) return true
  for (const key in one) if (one[key] !== other[key]) return false
  return true
}
