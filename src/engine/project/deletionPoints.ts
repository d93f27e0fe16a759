import type { DeletionPoint, TextTrackName } from './DeletionPoint'
import { Keyframes } from './Keyframes'

/**
 * How deletion points follow the sound. Those at one time stand in the order in which their sound once stood, so each
 * can come back to its place whatever came back before.
 */
type Points = Keyframes<DeletionPoint>

/** A point belongs to what follows it; at the end of the project it stays where it is. */
export function movePoints(points: Points, time: number, length: number, duration: number): Points {
  const [before, after] = points.splitAt(time, time < duration ? 'after' : 'before')
  return before.followedBy(time + length, after)
}

/** After a cut that leaves a point. Those that it went over went with the sound. */
export function addPoint(
  points: Points,
  start: number,
  end: number,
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
  points: Points,
  start: number,
  end: number,
  isCarried: (track: TextTrackName, time: number) => boolean,
): Points {
  const [before] = points.splitAt(start, 'after')
  const [, after] = points.splitAt(end, 'after')
  const gathered: DeletionPoint[] = []
  points.between(start, end).forEach((distance, point) => {
    const carried = point.carried.filter(track => isCarried(track, start + distance))
    gathered.push({ ...point, carried })
  })
  return before.followedBy(start, atOneTime(gathered)).followedBy(start, after)
}

/** Forgets those from `start` to before `end`; at the end of the project there is nothing else that they belong to. */
export function removePoints(points: Points, start: number, end: number, duration: number): Points {
  const [before] = points.splitAt(start, 'after')
  const [, after] = points.splitAt(end, end < duration ? 'after' : 'before')
  return before.followedBy(end, after)
}

export function lastCutAt(points: Points, time: number): DeletionPoint | undefined {
  let last: DeletionPoint | undefined
  for (const point of pointsAt(points, time)) if (!last || point.order > last.order) last = point
  return last
}

/** Puts the points that a removed piece holds in the place of its own. */
export function restorePoint(points: Points, time: number, point: DeletionPoint): Points {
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

const pointsAt = (points: Points, time: number) =>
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
