import type { Timeline } from './Timeline'
import { levelsAt } from './volumeLevels'

/** Sound of one source without a cut, its gain running in a straight line. */
export interface PlannedSound {
  /** On the timeline, in edit units. */
  start: number
  end: number
  source: number
  /** Where `start` lies in the source, in edit units. */
  offset: number
  /** Volume and normalisation together; the output gain isn't in it. */
  startGain: number
  endGain: number
}

/**
 * What is to be heard between two times, in order. Whoever reads, plays or exports sound works from this list
 * and never from the timeline itself. What it leaves out is silence.
 */
export function planSound(timeline: Timeline, start: number, end: number): PlannedSound[] {
  const plan: PlannedSound[] = []
  const { sound, volume } = timeline
  const last = Math.min(end, sound.duration)
  let time = Math.max(0, start)
  let clipIndex = sound.indexAt(time)
  let clipStart = clipIndex === 0 ? 0 : sound.endAt(clipIndex - 1)
  let keyframeIndex = volume.indexInForceAt(time) + 1
  while (time < last) {
    const clip = sound.clipAt(clipIndex)
    const clipEnd = sound.endAt(clipIndex)
    const nextKeyframe = keyframeIndex < volume.size ? volume.timeAt(keyframeIndex) : Number.POSITIVE_INFINITY
    const pieceEnd = Math.min(clipEnd, nextKeyframe, last)
    if (clip.source !== null) {
      const startGain = levelsAt(volume, time).right * clip.normalization
      const endGain = levelsAt(volume, pieceEnd).left * clip.normalization
      if (startGain !== 0 || endGain !== 0) {
        const offset = clip.offset + time - clipStart
        plan.push({ start: time, end: pieceEnd, source: clip.source, offset, startGain, endGain })
      }
    }
    if (pieceEnd === clipEnd) {
      clipIndex++
      clipStart = clipEnd
    }
    if (pieceEnd === nextKeyframe) keyframeIndex++
    time = pieceEnd
  }
  return plan
}
