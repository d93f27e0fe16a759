import { volumeKeyframeDbTicks } from '../../../foundation/constants'
import { createSectionalDbScaleMapping, levelToDb } from '../../../foundation/media/levels'
import { clamp } from '../../../foundation/values/numeric'
import type { VolumeModel } from '../../../model/project/sound/VolumeModel'

export type VolumeScale = ReturnType<typeof createScale>

/** The decibel axis, stretched until the loudest keyframe fits. Places on it are percent from the top. */
export function createScale(volumeModel: Pick<VolumeModel, 'volumeTimes' | 'getVolumeAtTime'>) {
  const loudest = volumeModel.volumeTimes().reduce((level, time) => {
    const { left, right } = volumeModel.getVolumeAtTime(time)
    return Math.max(level, left, right)
  }, 0)
  const bottom = volumeKeyframeDbTicks[0]
  const usualRange = volumeKeyframeDbTicks.at(-1)! - bottom
  const stretch = Math.max(1, (levelToDb(loudest) - bottom) / usualRange)
  const ticks = volumeKeyframeDbTicks.map(tick => (tick - bottom) * stretch + bottom)
  const top = ticks.at(-1)!
  const { mapFromDb, mapToDb } = createSectionalDbScaleMapping(ticks)
  return {
    bottom,
    top,
    /** Silence lies at 99, so that its line is still seen above the edge. */
    getYCoordinateFromLevel: (level: number) =>
      99 * (1 - mapFromDb(clamp(levelToDb(level), bottom, top)).unwrapOr(0)),
    getDbFromYCoordinate: (y: number) => mapToDb(clamp((100 - y) / 100, 0, 1)).unwrapOr(bottom),
  }
}
