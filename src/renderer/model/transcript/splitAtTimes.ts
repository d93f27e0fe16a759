import type { Seconds } from '../../../engine/times'
import type { TranscriptItem } from './TranscriptItem'

/**
 * Cuts items at ascending times into one list more than there are times. Each item starts at the first
 * time that can cut it: asking every time for every item would grow with both.
 */
export function splitAtTimes(
  items: readonly TranscriptItem[],
  times: readonly Seconds[],
  tolerance: number,
): TranscriptItem[][] {
  const parts: TranscriptItem[][] = Array.from({ length: times.length + 1 }, () => [])
  let index = 0
  for (const item of items) {
    const liesBehind = (time: Seconds) => time <= item.start.userTime && time < item.end.userTime
    while (index > 0 && !liesBehind(times[index - 1])) index--
    while (index < times.length && liesBehind(times[index])) index++
    cutIntoParts(item, times, index, tolerance, parts)
  }
  return parts
}

function cutIntoParts(
  item: TranscriptItem,
  times: readonly Seconds[],
  firstTime: Seconds,
  tolerance: number,
  parts: TranscriptItem[][],
): void {
  let rest: TranscriptItem | undefined = item
  let index = firstTime
  while (rest && index < times.length) {
    const time = times[index]
    const pieces: TranscriptItem[] = rest.split(time, tolerance)
    parts[index].push(...pieces.filter(piece => piece.end.userTime <= time))
    rest = pieces.find(piece => piece.end.userTime > time)
    index++
  }
  if (rest) parts[index].push(rest)
}
