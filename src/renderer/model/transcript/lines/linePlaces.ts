import type { EditTime } from '../../../../engine/times'
import { calculateProjection } from '../../../foundation/values/numeric'
import { findFirstIndex } from '../findFirstIndex'
import type { LineItems } from './LineBreaker'

/** Where deleted sound can be brought back. */
export interface UndeleteMarkerPlace {
  readonly x: number
  readonly editTime: EditTime
}

const noMarkers: readonly UndeleteMarkerPlace[] = []

/** Where a time lies on a line; from the end of its last word on, at the line's end. */
export function getTimeX(items: LineItems, time: EditTime): number {
  const item = items.find(({ word }) => word.end.editTime > time)
  if (!item) return items[items.length - 1].x + items[items.length - 1].width
  const { start, end } = item.word
  return item.x + calculateProjection(time, start.editTime, end.editTime, 0, item.width)
}

/** Of ascending times. One at the line's end belongs to the next line, if there is one. */
export function placeUndeleteMarkers(
  items: LineItems,
  times: readonly EditTime[],
  isLastLine: boolean,
): readonly UndeleteMarkerPlace[] {
  const start = items[0].word.start.editTime
  const end = items[items.length - 1].word.end.editTime
  const first = findFirstIndex(times, time => time >= start)
  let behind = first
  while (behind < times.length && (times[behind] < end || (isLastLine && times[behind] === end))) behind++
  if (behind === first) return noMarkers
  return times.slice(first, behind).map(editTime => ({ x: getTimeX(items, editTime), editTime }))
}
