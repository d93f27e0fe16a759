import type { EditTime } from '../../../../../engine/times'
import type { VerboloProject } from '../../VerboloProject'

const RAMP_SECONDS = 0.01

/**
 * A volume keyframe got a level for each of its sides. Before, a step needed two keyframes that were a hundredth of a
 * second apart; they become one, on the louder side.
 */
export function updatedVolumeKeyframesToLRDoubleParameter(project: VerboloProject): void {
  const { audioModel, durationEditTime, editRate, volumeModel } = project
  const rampLength = editRate * RAMP_SECONDS
  const keyframes = volumeModel.volumeTimes().map(time => ({ time, ...volumeModel.getVolumeAtTime(time) }))
  const redundant: EditTime[] = []

  const merge = (kept: EditTime, removed: EditTime, left: number, right: number) => {
    volumeModel.modifyVolumeAtTime(kept, { left, right })
    redundant.push(removed)
  }
  keyframes.slice(1).forEach((second, index) => {
    const first = keyframes[index]
    if (second.time - first.time > rampLength) return
    if (second.time > durationEditTime) merge(first.time, second.time, first.left, first.left)
    else if (first.left > 0 && second.left === 0) merge(first.time, second.time, first.left, 0)
    else if (first.left === 0 && second.left > 0) merge(second.time, first.time, 0, second.left)
  })
  for (const time of redundant) audioModel.csProject.removeVolumeKeyframeAtTime(time)
}
