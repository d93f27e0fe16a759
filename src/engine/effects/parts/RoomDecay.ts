import { STEPS_PER_SECOND } from '../SoundBlock'
import { decibelsOfPower } from './levels'

const LOWEST_HERTZ = 300
const HIGHEST_HERTZ = 4000
/** Over so many steps a fall is measured. */
const SPAN = 8
/** Smaller ones are the flutter of noise, of which a pause has many. */
const SMALLEST_FALL = 3
const KEPT_FALLS = 2 * STEPS_PER_SECOND
/** Not the very steepest: those are cuts. */
const STEEP_SHARE = 0.85
/** Until it has heard better, it takes the room for dry, and so does no harm. */
const DRY_FALL = 25
const FALLS_UNTIL_TRUSTED = 10

/** Finds how fast a room dies away: a voice stops at once, but no word ends faster than its room lets it. */
export class RoomDecay {
  private readonly firstBin: number
  private readonly endBin: number
  private readonly levels: number[] = []
  private readonly falls = new Float32Array(KEPT_FALLS)
  private fallCount = 0
  private steepFall = DRY_FALL

  constructor(hertzPerBin: number) {
    this.firstBin = Math.round(LOWEST_HERTZ / hertzPerBin)
    this.endBin = Math.round(HIGHEST_HERTZ / hertzPerBin)
  }

  hear(powers: Float64Array, isSilent: boolean): void {
    const { levels, falls } = this
    if (isSilent) {
      levels.length = 0
      return
    }
    const level = decibelsOfPower(powers.subarray(this.firstBin, this.endBin).reduce((sum, bin) => sum + bin))
    if (levels.push(level) <= SPAN) return
    const fall = levels.shift()! - level
    if (fall < SMALLEST_FALL) return
    falls[this.fallCount++ % KEPT_FALLS] = fall
    if (this.fallCount < FALLS_UNTIL_TRUSTED) return
    const sorted = falls.slice(0, this.fallCount).sort()
    this.steepFall = sorted[Math.floor(STEEP_SHARE * sorted.length)]
  }

  /** The share of a sound's power that is left after so many steps. */
  remainingAfter(steps: number): number {
    return 10 ** ((-this.steepFall * steps) / SPAN / 10)
  }
}
