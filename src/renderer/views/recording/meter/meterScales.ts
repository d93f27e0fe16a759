import {
  dbFalloffRate,
  gainSliderStep,
  meterDbTicks,
  outputMeterDbTicks,
} from '../../../foundation/constants'
import { createSectionalDbScaleMapping, levelToDb } from '../../../foundation/media/levels'

export const minDbTick = meterDbTicks[0]

const meterScale = createSectionalDbScaleMapping(meterDbTicks)
const gainScale = createSectionalDbScaleMapping(outputMeterDbTicks)

/** A meter jumps up at once, and falls slowly enough to be read. */
export const followLevel = (shownDb: number, level: number, elapsedMs: number) =>
  Math.max(levelToDb(level), shownDb - elapsedMs * dbFalloffRate, minDbTick)

/** From 0 to 1. */
export const getMeterPosition = (db: number) => meterScale.mapFromDb(db).unwrapOr(db > 0 ? 1 : 0)

/** A gain slider counts in hundredths of its scale; the stretch below 0 is silence. */
export const gainSliderRange = { min: -1, max: 100 }

export const getGainSliderValue = (db: number) =>
  gainScale
    .mapFromDb(db)
    .map(position => 100 * position)
    .unwrapOr(db > 0 ? gainSliderRange.max : gainSliderRange.min)

export const getGainSliderDb = (value: number) =>
  gainScale.mapToDb(value / 100).unwrapOr(Number.NEGATIVE_INFINITY)

/** What an arrow key makes of a gain. Silence is one step below the scale. */
export function stepGain(db: number, direction: 1 | -1): number {
  if (db < minDbTick) return direction > 0 ? minDbTick : db
  return Math.min(db + direction * gainSliderStep, outputMeterDbTicks.at(-1)!)
}
