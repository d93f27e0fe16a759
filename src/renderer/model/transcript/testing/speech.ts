import type { EditUnits, Seconds } from '../../../../engine/times'
import { TranscriptItem, type TranscriptItemProperties } from '../TranscriptItem'
import { VerboloTime } from '../VerboloTime'

export const editRate = 705_600_000

export function at(seconds: Seconds): VerboloTime {
  return VerboloTime.fromUserTime(seconds, editRate)
}

export function units(seconds: Seconds): EditUnits {
  return at(seconds).editTime
}

export function word(
  text: string,
  start: Seconds,
  end: Seconds,
  properties: Partial<TranscriptItemProperties> = {},
): TranscriptItem {
  return new TranscriptItem({ text, start: at(start), end: at(end), ...properties })
}

/** Items one after the other, given as "text seconds text seconds"; "_" is a pause. */
export function speech(description: string, start = 0): TranscriptItem[] {
  const pieces = description.split(' ')
  const items: TranscriptItem[] = []
  let time = start
  for (let i = 0; i < pieces.length; i += 2) {
    const end = time + Number(pieces[i + 1])
    items.push(word(pieces[i] === '_' ? '' : pieces[i], time, end))
    time = end
  }
  return items
}

/** "text start-end", in seconds, for comparing. */
export function show(items: readonly TranscriptItem[]): string[] {
  const round = (time: VerboloTime) => Math.round(time.userTime * 1000) / 1000
  return items.map(item => `${item.isGap ? '_' : item.text} ${round(item.start)}-${round(item.end)}`)
}
