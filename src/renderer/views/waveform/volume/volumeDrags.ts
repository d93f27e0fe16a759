/*
 * Turns pointer drags on the volume line into edits of the project's volume model. A press creates
 * a drag whose moves write to the model through a DragBatch, and whose end redraws the words of
 * the selection and closes the batch. Dragging the line shifts the keyframes of the selection
 * together; dragging a keyframe changes its time, its levels or both, and may finally merge it
 * with a neighbour.
 */
import type { VolumeLevels } from '../../../../engine/Fenra'
import type { EditTime } from '../../../../engine/times'
import { verbolo_analytics_default } from '../../../foundation/cloud/verboloAnalytics'
import { dbToLevel } from '../../../foundation/media/levels'
import { clamp } from '../../../foundation/values/numeric'
import type { VolumeModel } from '../../../model/project/sound/VolumeModel'
import type { VerboloProject } from '../../../model/project/VerboloProject'
import { DragBatch } from '../../controls/DragBatch'
import type { Drag } from '../../controls/pointerDrag'
import type { TimeSpan, WaveformCalculator } from '../geometry/WaveformCalculator'
import type { VolumeScale } from './volumeScale'

/** What a drag on the volume line works on. */
export interface VolumeEditor {
  project: VerboloProject
  calculator: WaveformCalculator
  selection: TimeSpan
  scale: VolumeScale
  /** At a y of the window. */
  getDecibels(y: number): number
}

/** What the pointer changes of a keyframe. */
export interface KeyframeGrip {
  time?: boolean
  left?: boolean
  right?: boolean
}

/** Below this the hand has only trembled. */
const minDbToChange = 0.1

/** Raises or lowers all inside the selection. */
export function pressVolumeLine(
  { project, selection, scale, getDecibels }: VolumeEditor,
  pressY: number,
): Drag {
  const { volumeModel } = project
  const [start, end] = selection
  const batch = new DragBatch(project)
  const pressDecibels = getDecibels(pressY)
  // Levels as they were at the press. Every move hands over the whole change since then, not the
  // step since the last move, so rounding and limits don't add up along the way.
  const basis = volumeModel
    .volumeTimes()
    .filter(time => start <= time && time <= end)
    .map(time => ({ time, ...volumeModel.getVolumeAtTime(time) }))
  let applied: number | null = null

  return {
    move({ y }) {
      const change = getDecibels(y) - pressDecibels
      // The threshold counts only until the first change is applied. From a press at -6 dB, a move
      // to -5.95 is ignored and one to -5 applies 1; going back to -5.95 then applies 0.05, and a
      // return to -6 applies 0.
      if (applied === null ? Math.abs(change) <= minDbToChange : change === applied) return
      applied = change
      batch.replace(() => {
        project.setCurrentCache(null)
        if (change === 0) return
        const limits = [scale.bottom, scale.top] as const
        volumeModel.adjustVolumeInRangeByDecibelAndAdjustByBasis(change, start, end - start, basis, ...limits)
      }, false)
    },
    end() {
      try {
        // Null and 0 both mean that the levels are where they started, so there is nothing to
        // redraw.
        if (applied && !batch.isOutdated) batch.update(() => redrawWords(project, selection), false)
      } finally {
        if (batch.close()) verbolo_analytics_default.editMultiKeyframe()
      }
    },
  }
}

/**
 * Each move continues from where the last one left the keyframe, so its current time is carried
 * along in a variable. A side that isn't gripped is written back with the level it has.
 */
export function pressKeyframe(editor: VolumeEditor, pressedTime: EditTime, grip: KeyframeGrip): Drag {
  const { project, calculator, selection } = editor
  const { volumeModel } = project
  const batch = new DragBatch(project)
  let time = pressedTime
  let hasMoved = false

  return {
    move({ x, y }) {
      if (batch.isOutdated) return
      hasMoved = true
      const { left, right } = volumeModel.getVolumeAtTime(time)
      const level = dbToLevel(editor.getDecibels(y))
      const levels = { left: grip.left ? level : left, right: grip.right ? level : right }
      const wantedTime = grip.time ? calculator.getTimeFromRelativeX(x) : time
      batch.update(() => {
        project.setCurrentCache(null)
        time = adjustKeyframe(volumeModel, time, wantedTime, levels, selection)
      }, false)
    },
    end() {
      try {
        if (!hasMoved || batch.isOutdated) return
        batch.update(() => {
          // Merging waits for the end of the drag because it removes the keyframe at this time,
          // which a further move would still look for.
          mergeWithNeighbour(volumeModel, time, calculator.segmentTimeToEditTime(1))
          redrawWords(project, selection)
        }, false)
      } finally {
        if (batch.close()) verbolo_analytics_default.editSingleKeyframe('adjusted')
      }
    },
  }
}

/** The document keeps the small waveform under a word until that is touched. */
const redrawWords = (project: VerboloProject, [start, end]: TimeSpan) =>
  project.audioEdits.touchItemsInRangeAndInvalidate(start, end, false)

/** Returns where it went: never past a neighbour or out of the selection, whose edges keep their levels. */
function adjustKeyframe(
  volumeModel: VolumeModel,
  time: EditTime,
  wantedTime: EditTime,
  levels: VolumeLevels,
  [start, end]: TimeSpan,
): EditTime {
  const [previous, next] = findNeighbours(volumeModel, time)
  // Both edges are read before the keyframe is taken away, since that can already change the
  // levels there.
  const atStart = volumeModel.getVolumeAtTime(start)
  const atEnd = volumeModel.getVolumeAtTime(end)
  // With neighbours at 100 and 200 and a selection from 0 to 300, a wish for 250 ends at 199. A
  // missing neighbour is infinitely far, which leaves the selection's edge as the limit.
  const newTime = clamp(wantedTime, Math.max(previous + 1, start), Math.min(next - 1, end))
  if (newTime !== time) volumeModel.removeVolumeAtTime(time)
  volumeModel.addVolumeAtTime(newTime, levels)

  // Before the project's start there is nothing to keep.
  if (start > 0 && volumeModel.getVolumeAtTime(start).left !== atStart.left) {
    volumeModel.addVolumeAtTime(start, atStart)
  }
  if (volumeModel.getVolumeAtTime(end).right !== atEnd.right) volumeModel.addVolumeAtTime(end, atEnd)
  return newTime
}

/** Two keyframes that can't be told apart become one step. */
function mergeWithNeighbour(volumeModel: VolumeModel, time: EditTime, distance: EditTime): void {
  const [previous, next] = findNeighbours(volumeModel, time)
  const neighbour = [previous, next].find(other => Math.abs(other - time) <= distance)
  if (time === 0 || neighbour === undefined) return
  // The outer levels survive: 100 with left 0.2 and right 0.5, merged into 101 with left 0.6 and
  // right 0.9, leaves 101 with left 0.2 and right 0.9. Both are read before the neighbour is
  // modified.
  const { left } = volumeModel.getVolumeAtTime(Math.min(time, neighbour))
  const { right } = volumeModel.getVolumeAtTime(Math.max(time, neighbour))
  volumeModel.modifyVolumeAtTime(neighbour, { left, right })
  volumeModel.removeVolumeAtTime(time)
}

/**
 * The time must be that of a keyframe: for any other, indexOf gives -1 and the first keyframe
 * would pass for the next one.
 */
function findNeighbours(volumeModel: VolumeModel, time: EditTime): [previous: EditTime, next: EditTime] {
  const times = volumeModel.volumeTimes()
  const index = times.indexOf(time)
  return [times[index - 1] ?? Number.NEGATIVE_INFINITY, times[index + 1] ?? Number.POSITIVE_INFINITY]
}
