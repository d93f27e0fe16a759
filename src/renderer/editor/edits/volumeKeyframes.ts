import type { EditTime } from '../../../engine/times'
import { verbolo_analytics_default } from '../../foundation/cloud/verboloAnalytics'
import type { VerboloProject } from '../../model/project/VerboloProject'

/** A whole keyframe, or one level of a step: the one that arrives from the left or leaves to the right. */
export type KeyframeDeletion = 'delete' | 'delete-left' | 'delete-right'

/** With the level that the line has there, so nothing sounds different yet. */
export function addVolumeKeyframe(project: VerboloProject, time: EditTime): void {
  const { volumeModel } = project
  if (volumeModel.volumeTimes().includes(time)) return
  project.update(() => volumeModel.addVolumeAtTime(time, volumeModel.getVolumeAtTime(time)))
  verbolo_analytics_default.editSingleKeyframe('added')
}

export function deleteVolumeKeyframe(project: VerboloProject, time: EditTime, edit: KeyframeDeletion): void {
  const { volumeModel } = project
  const { left, right } = volumeModel.getVolumeAtTime(time)
  const times = volumeModel.volumeTimes()
  const start = times.findLast(other => other < time) ?? 0
  const end = times.find(other => other > time) ?? project.durationEditTime
  const changeLine = (change: () => void) =>
    project.update(() => {
      change()
      // For the small waveforms under the words.
      project.audioEdits.touchItemsInRangeAndInvalidate(start, end, false)
    })
  if (edit !== 'delete' && left !== right) {
    const level = edit === 'delete-left' ? right : left
    changeLine(() => volumeModel.modifyVolumeAtTime(time, { left: level, right: level }))
  } else if (edit !== 'delete-left' && time > 0) {
    changeLine(() => volumeModel.removeVolumeAtTime(time))
    verbolo_analytics_default.editSingleKeyframe('removed')
  }
}
