import type { Project, TrackReading } from '../../../engine/Fenra'
import type { EditUnits } from '../../../engine/times'
import { Transcript } from './Transcript'
import { TranscriptItem } from './TranscriptItem'
import { VerboloTime } from './VerboloTime'

type TranscriptionSource = Pick<Project, 'transcription' | 'duration' | 'editRate'>

/**
 * The words as the engine's transcription track has them now: each runs from its keyframe to the next one. Old items
 * are taken over where their keyframe is unchanged; with `reuseObjectReferences` also those that only moved, in place.
 * When the old items were made from an earlier reading of the track, `reading` can tell what has changed since:
 * only that is gone through.
 */
export function getTranscriptFromFenra(
  { transcription, duration, editRate }: TranscriptionSource,
  oldItems: readonly TranscriptItem[] = [],
  reuseObjectReferences = false,
  { sameAtStart, changed, sameAtEnd }: TrackReading = transcription.readChanges(),
): Transcript {
  const endOfOld = oldItems.length - sameAtEnd
  const reusable = new ReusableItems(oldItems.slice(sameAtStart, endOfOld))
  const endOfChanged =
    sameAtEnd > 0 ? transcription.nextKeyframeTime(changed[changed.length - 1].time)! : duration
  // In its full length at once: growing so long a list takes more time than filling it.
  const items = new Array<TranscriptItem>(changed.length)
  let start = VerboloTime.fromEditTime(changed[0]?.time ?? 0, editRate)
  for (let i = 0; i < changed.length; i++) {
    const endTime = i + 1 < changed.length ? changed[i + 1].time : endOfChanged
    const { value } = changed[i]
    const oldItem = reusable.take(value)
    const end = oldItem?.end.editTime === endTime ? oldItem.end : VerboloTime.fromEditTime(endTime, editRate)
    items[i] = oldItem
      ? moveItem(oldItem, start, end, reuseObjectReferences)
      : TranscriptItem.fromFenraDataString(value, start, end)
    start = end
  }
  // Each list of this length is fresh memory from the system, and slower to get than to fill: one must do.
  const all = new Array<TranscriptItem>(sameAtStart + items.length + sameAtEnd)
  for (let i = 0; i < sameAtStart; i++) all[i] = oldItems[i]
  for (let i = 0; i < items.length; i++) all[sameAtStart + i] = items[i]
  for (let i = 1; i <= sameAtEnd; i++) all[all.length - i] = oldItems[oldItems.length - i]
  moveRest(all, all.length - sameAtEnd, start, duration, reuseObjectReferences)
  unmarkCommas(all, sameAtStart, sameAtStart + changed.length)
  return new Transcript(all, false)
}

/** A comma counts as a filler only while it follows one. Those right behind the range can depend on it. */
function unmarkCommas(items: TranscriptItem[], start: number, end: number): void {
  for (let i = start; i < end || items[i]?.text === ','; i++) {
    const item = items[i]
    if (item.text !== ',' || !item.isHesitation || items[i - 1]?.isHesitation) continue
    items[i] = item.modifiedCopy({ isHesitation: false, parsingKey: item.parsingKey })
  }
}

/** The items from an index on follow each other as before, from a new start. */
function moveRest(
  items: TranscriptItem[],
  from: number,
  newStart: VerboloTime,
  duration: EditUnits,
  inPlace: boolean,
): void {
  if (from === items.length) return
  const distance = newStart.editTime - items[from].start.editTime
  const last = items.length - 1
  if (distance === 0 && items[last].end.editTime === duration) return
  let start = newStart
  for (let i = from; i <= last; i++) {
    const item = items[i]
    const endTime = i < last ? item.end.editTime + distance : duration
    const end = item.end.editTime === endTime ? item.end : VerboloTime.fromEditTime(endTime, start.editRate)
    items[i] = moveItem(item, start, end, inPlace)
    start = end
  }
}

function moveItem(
  item: TranscriptItem,
  start: VerboloTime,
  end: VerboloTime,
  inPlace: boolean,
): TranscriptItem {
  if (item.end === end && item.start.editTime === start.editTime) return item
  const keepsLength = end.editTime - start.editTime === item.end.editTime - item.start.editTime
  if (!inPlace || !keepsLength) return item.modifiedCopy({ start, end })
  item.moveInPlace(start, end)
  return item
}

/**
 * Hands out each old item once, by its keyframe's text. Nearly all are wanted in their old order, so it looks a few
 * items ahead; a table of all of them is made only after a larger change, because making it takes longer than all else.
 */
class ReusableItems {
  private readonly items: readonly TranscriptItem[]
  private readonly isTaken: Uint8Array
  private next = 0
  private misses = 0
  private indexByText: Map<string, number> | undefined

  constructor(items: readonly TranscriptItem[]) {
    this.items = items
    this.isTaken = new Uint8Array(items.length)
  }

  take(text: string): TranscriptItem | undefined {
    const index = this.findAhead(text) ?? this.findAnywhere(text)
    if (index === undefined || this.isTaken[index]) return undefined
    this.next = index + 1
    this.isTaken[index] = 1
    return this.items[index]
  }

  private findAhead(text: string): number | undefined {
    const end = Math.min(this.next + 16, this.items.length)
    for (let i = this.next; i < end; i++) {
      if (this.items[i].parsingKey === text) return i
    }
    return undefined
  }

  private findAnywhere(text: string): number | undefined {
    this.misses++
    if (this.misses <= 16) return undefined
    this.indexByText ??= new Map(this.items.map((item, i) => [item.parsingKey, i]))
    return this.indexByText.get(text)
  }
}
