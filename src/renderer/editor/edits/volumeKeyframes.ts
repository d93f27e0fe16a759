import { sendEvent } from '../../foundation/cloud/analytics'
import type { VerboloProject } from '../../model/project/VerboloProject'

/** A whole keyframe, or one level of a step: the one that arrives from the left or leaves to the right. */
export type KeyframeDeletion = 'delete' | 'delete-left' | 'delete-right'

/** With the level that the line has there, so nothing sounds different yet. */
export function addVolumeKeyframe(project: VerboloProject, time: number): void {
  const { volumeModel } = project
  if (volumeModel.volumeTimes().includes(time)) return
  project.update(() => volumeModel.addVolumeAtTime(time, volumeModel.getVolumeAtTime(time)))
  reportKeyframeEdit('added')
}

export function deleteVolumeKeyframe(project: VerboloProject, time: number, edit: KeyframeDeletion): void {
  const { volumeModel } = project
  const { left, right } = volumeModel.getVolumeAtTime(time)
  if (edit !== 'delete' && left !== right) {
    const level = edit === 'delete-left' ? right : left
    project.update(() => volumeModel.modifyVolumeAtTime(time, { left: level, right: level }))
  } else if (edit !== 'delete-left' && time > 0) {
    project.update(() => volumeModel.removeVolumeAtTime(time))
    reportKeyframeEdit('removed')
  }
}

export function reportKeyframeEdit(
  action: 'added' | 'adjusted' | 'removed',
  range: 'single keyframe' | 'multi keyframe' = 'single keyframe',
): void {
  sendEvent({
    name: 'media edit applied',
    properties: { type: 'keyframing', action, origin: 'waveform', range },
  })
}
