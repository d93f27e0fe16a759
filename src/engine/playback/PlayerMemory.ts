/** Samples that the ring holds: two thirds of a second, during which the mixing worker may be busy elsewhere. */
export const RING_FRAMES = 2 ** 15

/**
 * What the page, the mixing worker and the audio thread tell each other without waiting for anybody. A run is one
 * stretch of playback, from a start to its end or to the next start. Each number has one writer.
 */
export const REQUESTED_RUN = 0 // the page: the run that should be heard, 0 for none
export const READY_RUN = 1 // the worker: the run whose first samples are in the ring
export const WRITTEN = 2 // the worker: samples of that run so far
export const RUN_LENGTH = 3 // the worker: where the run ends, -1 for a loop
export const PLAYING_RUN = 4 // the audio thread: the run that it plays, or played last
export const PLAYED = 5 // the audio thread: samples of that run so far
export const ENDED_RUN = 6 // the audio thread: the last run that came to its end
export const GAPS = 7 // the audio thread: how often there was nothing to play
export const RUN_PLACE = 8 // the worker: where in the ring the run begins
export const READ_PLACE = 9 // the audio thread: where in the ring it reads next
const NUMBERS = 10

const LEVELS = 4

export class PlayerMemory {
  readonly buffer: SharedArrayBuffer
  readonly numbers: Int32Array
  /** Root mean square of both channels, then the peaks. */
  readonly levels: Float32Array
  /** The sample `n` of a run lies at `(place + n) % RING_FRAMES`. */
  readonly left: Float32Array
  readonly right: Float32Array

  constructor(buffer = new SharedArrayBuffer(4 * (NUMBERS + LEVELS + 2 * RING_FRAMES))) {
    this.buffer = buffer
    this.numbers = new Int32Array(buffer, 0, NUMBERS)
    this.levels = new Float32Array(buffer, 4 * NUMBERS, LEVELS)
    this.left = new Float32Array(buffer, 4 * (NUMBERS + LEVELS), RING_FRAMES)
    this.right = new Float32Array(buffer, 4 * (NUMBERS + LEVELS + RING_FRAMES), RING_FRAMES)
  }
}
