import type { VolumeLevels } from '../../Fenra'
import type { EditTime } from '../../times'
import type { Timeline } from '../timeline/Timeline'
import { levelBetween, levelsAt } from '../volume/volumeLine'

/** Sound of one source without a cut, its gain running in a straight line. */
export interface PlannedSound {
  /** On the timeline. */
  start: EditTime
  end: EditTime
  source: number
  /** Where `start` lies in the source. */
  offset: EditTime
  /** Volume and normalisation together; the output gain isn't in it. */
  startGain: number
  endGain: number
}

/**
 * What is to be heard between two times, in order. Whoever reads, plays or exports sound works from this list
 * and never from the timeline itself. What it leaves out is silence.
 */
export function planSound(timeline: Timeline, start: EditTime, end: EditTime): PlannedSound[] {
  const plan: PlannedSound[] = []
  const { sound, volume } = timeline
  const from = Math.max(0, start)
  const to = Math.min(end, sound.duration)
  const times: EditTime[] = [from]
  const levels: VolumeLevels[] = [levelsAt(volume, from)]
  volume.forEachBetween(from, to, (time, value) => {
    times.push(time)
    levels.push(value)
  })
  times.push(Number.POSITIVE_INFINITY)

  let line = 0
  const levelAt = (time: EditTime) => {
    const { right } = levels[line]
    if (line + 1 === levels.length) return right
    return levelBetween(times[line], right, times[line + 1], levels[line + 1].left, time)
  }
  sound.forEachBetween(from, to, (clip, clipStart, clipEnd) => {
    if (clip.source === null) return
    const last = Math.min(clipEnd, to)
    for (let time = Math.max(clipStart, from); time < last; ) {
      while (times[line + 1] <= time) line++
      const pieceEnd = Math.min(last, times[line + 1])
      const startGain = levelAt(time) * clip.normalization
      const endGain = levelAt(pieceEnd) * clip.normalization
      if (startGain !== 0 || endGain !== 0) {
        const offset = clip.offset + time - clipStart
        plan.push({ start: time, end: pieceEnd, source: clip.source, offset, startGain, endGain })
      }
      time = pieceEnd
    }
  })
  return plan
}
