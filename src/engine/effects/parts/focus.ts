import { parameterStringValues as texts } from '../../effects'
import { clamp, levelOf } from './levels'

const LOW_HERTZ = 500
const HIGH_HERTZ = 2500

/** The lowest gain of each bin: `decibels` down where the "Frequency focus" lies, and 1 away from it. */
export function fillFloors(floors: Float64Array, hertzPerBin: number, focus: string, decibels: number): void {
  for (let bin = 0; bin < floors.length; bin++) {
    floors[bin] = levelOf(-decibels * weightOf(focus, bin * hertzPerBin))
  }
}

function weightOf(focus: string, frequency: number): number {
  // An edge an octave wide: a steep one would ring.
  const above = (edge: number) => clamp(0.5 + Math.log2(frequency / edge), 0, 1)
  switch (focus) {
    case texts.hiFreq:
      return above(HIGH_HERTZ)
    case texts.lowFreq:
      return 1 - above(LOW_HERTZ)
    case texts.midFreq:
      return above(LOW_HERTZ) - above(HIGH_HERTZ)
    case texts.hiLowFreq:
      return 1 - above(LOW_HERTZ) + above(HIGH_HERTZ)
    default:
      return 1
  }
}
