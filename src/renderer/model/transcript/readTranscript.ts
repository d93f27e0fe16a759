import type { Project } from '../../../engine/Fenra'
import { Transcript } from './Transcript'
import { TranscriptItem } from './TranscriptItem'
import { VerboloTime } from './VerboloTime'

export type TranscriptionSource = Pick<Project, 'transcription' | 'duration' | 'editRate'>

/**
 * The words as the engine's transcription track has them now: each runs from its keyframe to the next one. Old items
 * are taken over where their keyframe is unchanged; with `reuseObjectReferences` also those that moved, in place.
 */
export function getTranscriptFromFenra(
  { transcription, duration, editRate }: TranscriptionSource,
  oldItems: readonly TranscriptItem[] = [],
  reuseObjectReferences = false,
): Transcript {
  const keyframes = transcription.allData()
  const reusable = new ReusableItems(oldItems)
  // In its full length at once: growing so long a list takes more time than filling it.
  const items = new Array<TranscriptItem>(keyframes.length)
  let start = VerboloTime.fromEditTime(keyframes[0]?.time ?? 0, editRate)
  for (let i = 0; i < keyframes.length; i++) {
    const endTime = i + 1 < keyframes.length ? keyframes[i + 1].time : duration
    const { value } = keyframes[i]
    const oldItem = reusable.take(value)
    const end = oldItem?.end.editTime === endTime ? oldItem.end : VerboloTime.fromEditTime(endTime, editRate)
    const item = oldItem
      ? moveItem(oldItem, start, end, reuseObjectReferences)
      : TranscriptItem.fromFenraDataString(value, start, end)
    // A comma counts as a filler only while it follows one.
    const isFillerNoMore = item.isHesitation && item.text === ',' && !items[i - 1]?.isHesitation
    items[i] = isFillerNoMore ? item.modifiedCopy({ isHesitation: false, parsingKey: value }) : item
    start = end
  }
  return new Transcript(items, false)
}

function moveItem(
  item: TranscriptItem,
  start: VerboloTime,
  end: VerboloTime,
  inPlace: boolean,
): TranscriptItem {
  if (item.end === end && item.start.editTime === start.editTime) return item
  if (!inPlace) return item.modifiedCopy({ start, end })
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
