import type { TimeRange } from '../../Fenra'
import type { EditTime } from '../../times'
import type { Timeline } from '../timeline/Timeline'

type Sound = Timeline['sound']

/** A stretch of a source, and its time on the timeline. */
interface Stretch {
  readonly source: number
  readonly from: number
  readonly to: EditTime
  readonly time: EditTime
}

/** Where the sound that the ranges had before some edits is now, in the order of time. */
export function findSoundAgain(ranges: readonly TimeRange[], before: Sound, now: Sound): TimeRange[] {
  const wanted = stretchesIn(before, ranges)
  if (JSON.stringify(wanted) === JSON.stringify(stretchesIn(now, ranges))) return [...ranges]
  // Clips have no identity: once they have moved, a copy that stood elsewhere would be taken for them.
  const hasCopies = lengthOf(rangesPlaying(wanted, before)) > lengthOf(wanted.map(toRange))
  return hasCopies ? [] : rangesPlaying(wanted, now)
}

/** Clips that go on where the one before ended count as one, whatever their gain. */
function stretchesIn(sound: Sound, ranges: readonly TimeRange[]): Stretch[] {
  const stretches: Stretch[] = []
  for (const { start, duration } of ranges) {
    sound.forEachBetween(start, start + duration, ({ source, offset }, clipStart, clipEnd) => {
      if (source === null) return
      const time = Math.max(start, clipStart)
      const from = offset + time - clipStart
      const to = offset + Math.min(start + duration, clipEnd) - clipStart
      const last = stretches.at(-1)
      if (last?.source === source && last.to === from && last.time + from - last.from === time) {
        stretches[stretches.length - 1] = { ...last, to }
      } else stretches.push({ source, from, to, time })
    })
  }
  return stretches
}

/** Ranges that touch or overlap are given as one. */
function rangesPlaying(wanted: readonly Stretch[], sound: Sound): TimeRange[] {
  const bySource = Map.groupBy(
    wanted.toSorted((one, other) => one.from - other.from),
    stretch => stretch.source,
  )
  const ranges: TimeRange[] = []
  for (const { source, from, to, time } of stretchesIn(sound, [{ start: 0, duration: sound.duration }])) {
    for (const other of bySource.get(source) ?? []) {
      const start = time + Math.max(from, other.from) - from
      const end = time + Math.min(to, other.to) - from
      if (start >= end) continue
      const last = ranges.at(-1)
      if (last && start <= last.start + last.duration)
        last.duration = Math.max(last.duration, end - last.start)
      else ranges.push({ start, duration: end - start })
    }
  }
  return ranges
}

const toRange = ({ from, to, time }: Stretch): TimeRange => ({ start: time, duration: to - from })

const lengthOf = (ranges: readonly TimeRange[]) => ranges.reduce((sum, range) => sum + range.duration, 0)
