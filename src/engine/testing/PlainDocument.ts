import type { TextKeyframe } from '../Fenra'
import type { EditLength, EditTime, EditUnits } from '../times'

export interface Sample {
  media: number
  /** Belongs to the media. */
  normalization: number
  volume: number
}

interface Point {
  time: EditTime
  order: number
  samples: Sample[]
  /** The points that lay inside of what was deleted, timed from its start. */
  points: Point[]
}

/**
 * A project in its plainest form, to compare the real one with after any edits: a list of samples, one for each unit
 * of time, and lists of keyframes that are gone through from the start each time.
 */
export class PlainDocument {
  samples: Sample[] = []
  words: TextKeyframe[] = []
  scenes: TextKeyframe[] = []
  points: Point[] = []
  private copied: Pick<PlainDocument, 'samples' | 'words'> = { samples: [], words: [] }

  get length(): EditUnits {
    return this.samples.length
  }

  get heard(): number[] {
    return this.samples.map(({ media, normalization, volume }) => media * normalization * volume)
  }

  get pointTimes(): number[] {
    return [...new Set(this.points.map(({ time }) => time))]
  }

  delete(start: EditTime, end: EditTime, leavesPoint: boolean): void {
    if (start === end) return
    const { length } = this
    this.words = cutTrack(this.words, start, end, length, removed => removed.length > 0)
    this.scenes = cutTrack(this.scenes, start, end, length, removed => removed[0]?.time === start)
    const samples = this.samples.splice(start, end - start)
    const inside = this.points.filter(({ time }) => time > start && time < end)
    const points = leavesPoint
      ? [{ time: start, order: this.nextOrder(), samples, points: moved(inside, -start) }]
      : inside.map(point => ({ ...point, time: start }))
    this.points = [
      ...this.points.filter(({ time }) => time <= start),
      ...points,
      ...moved(
        this.points.filter(({ time }) => time >= end),
        start - end,
      ),
    ]
  }

  insert(at: EditTime, samples: Sample[], movesScenes: boolean): void {
    const word = this.words.findLast(({ time }) => time <= at)
    const isSplit = word !== undefined && word.time < at && at < this.length
    const staysAtEnd = at === this.length
    this.words = movedFrom(this.words, at, samples.length)
    if (isSplit) this.setWord(at + samples.length, word.value)
    this.scenes = movedFrom(this.scenes, movesScenes ? at : at + 1, samples.length)
    this.points = movedFrom(this.points, staysAtEnd ? at + 1 : at, samples.length)
    this.samples.splice(at, 0, ...samples)
  }

  /** Only the sound and the points: how words and scenes come back depends on what happened to them. */
  restore(time: EditTime): void {
    const here = this.points.filter(point => point.time === time)
    const point = here.reduce((last, other) => (other.order > last.order ? other : last))
    const index = this.points.indexOf(point)
    this.points = [
      ...this.points.slice(0, index),
      ...moved(point.points, time),
      ...moved(this.points.slice(index + 1), point.samples.length),
    ]
    this.samples.splice(time, 0, ...point.samples)
  }

  copy(start: EditTime, end: EditTime): void {
    if (start === end) return
    const first = this.words.findLast(({ time }) => time <= start)
    const others = this.words.filter(({ time }) => time > start && time < end)
    const words = first ? [{ ...first, time: start }, ...others] : others
    this.copied = { samples: this.samples.slice(start, end), words: moved(words, -start) }
  }

  paste(at: EditTime): void {
    const { samples, words } = this.copied
    if (samples.length === 0) return
    this.insert(at, samples, false)
    for (const { time, value } of words) this.setWord(at + time, value)
  }

  change(start: number, end: number, change: Partial<Sample>): void {
    this.samples = this.samples.map((sample, time) =>
      time >= start && time < end ? { ...sample, ...change } : sample,
    )
  }

  setWord(time: EditTime, value: string): void {
    this.words = withKeyframe(this.words, time, value)
  }

  setScene(time: EditTime, value: string): void {
    this.scenes = withKeyframe(this.scenes, time, value)
  }

  private nextOrder(): number {
    return 1 + Math.max(0, ...this.points.map(({ order }) => order))
  }
}

function cutTrack(
  track: TextKeyframe[],
  start: EditTime,
  end: EditTime,
  length: EditUnits,
  keepsLast: (removed: TextKeyframe[]) => boolean,
): TextKeyframe[] {
  const removed = track.filter(({ time }) => time >= start && time < end)
  const goesOn = end < length && !track.some(({ time }) => time === end) && keepsLast(removed)
  return [
    ...track.filter(({ time }) => time < start),
    ...(goesOn ? [{ time: start, value: removed.at(-1)!.value }] : []),
    ...moved(
      track.filter(({ time }) => time >= end),
      start - end,
    ),
  ]
}

const moved = <T extends { time: EditTime }>(items: T[], by: number): T[] =>
  items.map(item => ({ ...item, time: item.time + by }))

const movedFrom = <T extends { time: EditTime }>(items: T[], from: EditTime, by: EditLength): T[] =>
  items.map(item => (item.time >= from ? { ...item, time: item.time + by } : item))

const withKeyframe = (track: TextKeyframe[], time: EditTime, value: string): TextKeyframe[] =>
  [...track.filter(other => other.time !== time), { time, value }].sort((one, other) => one.time - other.time)
