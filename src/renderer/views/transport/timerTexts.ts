import type { Seconds } from '../../../engine/times'
import { hourInMilliseconds, minuteInMilliseconds, secondInMilliseconds } from '../../foundation/constants'

/** Cut off, never rounded up; but 1.001 s, which binary numbers hold a hair lower, is still 1001 ms. */
const wholeMilliseconds = (seconds: Seconds) => Math.floor(seconds * secondInMilliseconds + 1e-6)

const digits = (count: number, value: number) => String(Math.floor(value)).padStart(count, '0')

/** "00:01:05" for 65.9 s */
export function timeTextFromTime(seconds: Seconds): string {
  const time = wholeMilliseconds(seconds)
  return [time / hourInMilliseconds, (time / minuteInMilliseconds) % 60, (time / secondInMilliseconds) % 60]
    .map(value => digits(2, value))
    .join(':')
}

/** ".900" for 65.9 s */
export const timeMsTextFromTime = (seconds: Seconds) =>
  `.${digits(3, wholeMilliseconds(seconds) % secondInMilliseconds)}`

/** The seconds that a recording has left, once they are few enough to warn of. A limit of 0 is none. */
export function getRemainingTime(
  recorded: Seconds,
  limit: Seconds,
  warningTime: Seconds,
): Seconds | undefined {
  const remaining = Math.max(0, limit - recorded)
  return limit !== 0 && remaining <= warningTime ? remaining : undefined
}
