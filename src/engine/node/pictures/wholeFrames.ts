import type { RunningPass } from './startPass'

/** A piece of a bare H.264 stream that holds so many frames. */
export interface WholeFrames {
  readonly bytes: Buffer
  readonly count: number
}

const START_OF_UNIT = Buffer.from([0, 0, 1])
/** In the byte behind it, the kind of the unit. */
const KIND = 0b11111
const PICTURES = [1, 5]
/** In the byte behind that, for a picture that doesn't go on with the one before. */
const IS_NEW = 0b10000000

/** Gives what an encoder writes only in whole frames, so that another can go on behind any of them. */
export async function* wholeFrames({
  bytes: stream,
  ended,
}: Pick<RunningPass, 'bytes' | 'ended'>): AsyncGenerator<WholeFrames> {
  let held = Buffer.alloc(0)
  let searched = 0
  let hasPicture = false
  for await (const bytes of stream) {
    held = Buffer.concat([held, bytes])
    let [end, count] = [0, 0]
    for (;;) {
      const unit = held.indexOf(START_OF_UNIT, searched)
      if (unit < 0) searched = Math.max(searched, held.length - START_OF_UNIT.length + 1)
      if (unit < 0 || unit + 4 >= held.length) break
      const isPicture = PICTURES.includes(held[unit + 3] & KIND)
      // What stands between two pictures belongs to the second.
      if (hasPicture && (!isPicture || held[unit + 4] & IS_NEW)) {
        end = held[unit - 1] === 0 ? unit - 1 : unit
        count++
        hasPicture = false
      }
      hasPicture ||= isPicture
      searched = unit + START_OF_UNIT.length
    }
    if (end === 0) continue
    yield { bytes: held.subarray(0, end), count }
    held = held.subarray(end)
    searched -= end
  }
  // Only the end tells that the last one is whole.
  await ended
  if (held.length > 0) yield { bytes: held, count: 1 }
}
