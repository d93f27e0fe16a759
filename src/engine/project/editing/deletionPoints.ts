import type { EditLength, EditTime } from '../../times'
import type { TextTrackName } from '../text/textTracks'
import type { DeletionPoint } from '../timeline/DeletionPoint'
import { cutExcerpt } from '../timeline/Excerpt'
import { Keyframes } from '../timeline/Keyframes'
import type { Timeline } from '../timeline/Timeline'

/**
 * How deletion points follow the sound. Those at one time stand in the order in which their sound once stood, so each
 * can come back to its place whatever came back before.
 */
type Points = Keyframes<DeletionPoint>

/** A point belongs to what follows it; at the end of the project it stays where it is. */
export function movePoints(timeline: Timeline, time: EditTime, length: EditLength): Points {
  const { deletionPoints: points, transcription, sound } = timeline
  if (time === sound.duration) return points
  const [before] = points.splitAt(time, 'after')
  const [, after] = points.splitAt(time, 'before')
  const moved = partFromWord(pointsAt(points, time), transcription, time, !transcription.has(time))
  return before.followedBy(time + length, atOneTime(moved)).followedBy(time + length, after)
}

/**
 * Points can hold the rest of the word before them. When that goes or moves away, the rest has to bring the text along:
 * it would come back as a part of another word.
 */
function partFromWord(
  points: readonly DeletionPoint[],
  words: Keyframes<string>,
  time: EditTime,
  goesOnBehind: boolean,
): DeletionPoint[] {
  let word = words.valueInForceAt(time - 1)
  let isInMiddle = goesOnBehind && word !== undefined
  return points.map(point => {
    const { removed, carried } = point
    const { transcription } = removed
    const named = word === undefined || transcription.has(0) ? transcription : transcription.with(0, word)
    if (transcription.size > 0) {
      word = transcription.valueAt(transcription.size - 1)
      isInMiddle = false
    }
    return {
      removed: { ...removed, transcription: named },
      carried: isInMiddle ? ['transcription', ...carried] : carried,
      order: point.order,
    }
  })
}

/** After a cut that leaves a point. Those that it went over went with the sound. */
export function addPoint(
  points: Points,
  start: EditTime,
  end: EditTime,
  cut: Omit<DeletionPoint, 'order'>,
): Points {
  const [before] = points.splitAt(start, 'before')
  const [, after] = points.splitAt(end, 'after')
  const point = { ...cut, order: highestOrder(points) + 1 }
  return before.followedBy(start, atOneTime([point])).followedBy(start, after)
}

/**
 * After a cut that leaves none: those that it went over stay. When the rest of a word or scene behind a point is gone,
 * the point must not take the next one for it.
 */
export function gatherPoints(
  timeline: Timeline,
  start: EditTime,
  end: EditTime,
  carried: readonly TextTrackName[],
): Points {
  const { deletionPoints: points, transcription } = timeline
  const [before, rest] = points.splitAt(start, 'after')
  const [touched, after] = rest.splitAt(end - start, 'before')
  const goesOn = (track: TextTrackName, index: number) =>
    carried.includes(track) && index === timeline[track].indexInForceAt(end - 1)
  const gathered = [...new Set(touched.times())].flatMap(distance => {
    const time = start + distance
    const here = pointsAt(points, time).map(point => ({
      ...point,
      carried: point.carried.filter(track => time === end || goesOn(track, timeline[track].indexAt(time))),
    }))
    const word = transcription.indexInForceAt(time - 1)
    const isWordGone = word >= 0 && transcription.timeAt(word) >= start
    return isWordGone ? partFromWord(here, transcription, time, goesOn('transcription', word)) : here
  })
  return before.followedBy(start, atOneTime(gathered)).followedBy(start, after)
}

/** Keeps a span that other sound is about to replace. The points inside go with it. */
export function keepAtPoint(timeline: Timeline, start: EditTime, end: EditTime): Points {
  const { deletionPoints: points } = timeline
  const [before] = points.splitAt(start, 'before')
  const [, after] = points.splitAt(end, 'after')
  const removed = cutExcerpt(timeline, start, end)
  const point: DeletionPoint = { removed, carried: [], order: highestOrder(points) + 1 }
  return before.followedBy(start, atOneTime([point])).followedBy(end, after)
}

export type PointTest = (point: DeletionPoint) => boolean

/** Forgets those from `start` to before `end`; at the end of the project there is nothing else that they belong to. */
export function removePoints(
  points: Points,
  start: EditTime,
  end: EditTime,
  duration: EditLength,
  isWanted: PointTest = () => true,
): Points {
  const [before, rest] = points.splitAt(start, 'after')
  const [inside, after] = rest.splitAt(end - start, end < duration ? 'after' : 'before')
  const kept = inside.times().filter((_, index) => !isWanted(inside.valueAt(index)))
  const keptPoints = inside.values().filter(point => !isWanted(point))
  return before.followedBy(start, Keyframes.from(kept, keptPoints)).followedBy(end, after)
}

export function lastCutAt(points: Points, time: EditTime): DeletionPoint | undefined {
  let last: DeletionPoint | undefined
  for (const point of pointsAt(points, time)) if (!last || point.order > last.order) last = point
  return last
}

/** Puts the points that a removed piece holds in the place of its own. */
export function restorePoint(points: Points, time: EditTime, point: DeletionPoint): Points {
  const [before] = points.splitAt(time, 'after')
  const [, after] = points.splitAt(time, 'before')
  const here = pointsAt(points, time)
  const index = here.indexOf(point)
  const end = time + point.removed.sound.duration
  return before
    .followedBy(time, atOneTime(here.slice(0, index)))
    .followedBy(time, point.removed.deletionPoints)
    .followedBy(end, atOneTime(here.slice(index + 1)))
    .followedBy(end, after)
}

const pointsAt = (points: Points, time: EditTime) =>
  points.splitAt(time, 'after')[1].splitAt(0, 'before')[0].values()

const atOneTime = (points: DeletionPoint[]): Points =>
  Keyframes.from(
    points.map(() => 0),
    points,
  )

function highestOrder(points: Points): number {
  let highest = 0
  points.forEach((_, { order }) => {
    highest = Math.max(highest, order)
  })
  return highest
}
