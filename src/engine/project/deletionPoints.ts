import type { DeletionPoint } from './DeletionPoint'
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

/** After a cut, which leaves a point of its own or gathers those that it went over. */
export function cutPoints(
  points: Points,
  start: number,
  end: number,
  cut: Omit<DeletionPoint, 'order'> | null,
): Points {
  const [before, rest] = points.splitAt(start, 'before')
  const [inside, after] = rest.splitAt(end - start, 'after')
  const remaining = cut ? [{ ...cut, order: highestOrder(points) + 1 }] : inside.values()
  return before.followedBy(start, atOneTime(remaining)).followedBy(start, after)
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
