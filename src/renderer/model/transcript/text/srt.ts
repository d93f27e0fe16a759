import type { Seconds } from '../../../../engine/times'

export interface SrtSubtitle {
  /** From 1. */
  index: number
  startTime: string
  endTime: string
  text: string
}

export function toSRTText(subtitles: readonly SrtSubtitle[]): string {
  const entries = subtitles.map(({ index, startTime, endTime, text }) =>
    // A blank line would end the entry.
    [index, `${startTime} --> ${endTime}`, keepMarksOnLine(text.replace(/\r\n|\n|\r/g, ' '))].join('\n'),
  )
  return `\uFEFF${entries.join('\n\n')}\n`
}

/** Players break long lines at ordinary blanks: also before the "?" of a French question. */
export const keepMarksOnLine = (text: string) => text.replace(/ (?=[?!]|[:;](?:\s|$))/g, '\u00A0')

export function toSRTTime(seconds: Seconds): string {
  // All parts from one number: just below a full second, the milliseconds alone could round up and turn to 000.
  const milliseconds = Math.trunc(seconds * 1000)
  const pad = (value: number, length: number) => String(Math.trunc(value)).padStart(length, '0')
  const hours = pad(milliseconds / 3_600_000, 2)
  const minutes = pad((milliseconds / 60_000) % 60, 2)
  const wholeSeconds = pad((milliseconds / 1000) % 60, 2)
  return `${hours}:${minutes}:${wholeSeconds},${pad(milliseconds % 1000, 3)}`
}
