import type { EditLength, EditTime } from '../../times'
import { Keyframes } from '../timeline/Keyframes'

/**
 * How the words, scenes and paragraphs follow the sound. A word is its stretch of sound, so what remains of it after
 * a cut needs its text. Scenes and paragraphs only start somewhere, and a cut from one into another joins them.
 */
type Track = Keyframes<string>

export const textTrackNames = ['transcription', 'sections', 'paragraphs'] as const
export type TextTrackName = (typeof textTrackNames)[number]

interface CutTrack {
  readonly track: Track
  /** The last removed keyframe stands at the cut now. */
  readonly isCarried: boolean
}

export function cutTrack(
  name: TextTrackName,
  track: Track,
  start: EditTime,
  end: EditTime,
  duration: EditLength,
): CutTrack {
  const [before, rest] = track.splitAt(start, 'after')
  const [removed, after] = rest.splitAt(end - start, 'after')
  const reachesOver = end < duration && !after.has(0)
  const isCarried = reachesOver && (name === 'transcription' ? removed.size > 0 : removed.has(0))
  const carried = isCarried ? Keyframes.at(0, removed.valueAt(removed.size - 1)) : Keyframes.empty<string>()
  return { track: before.followedBy(start, carried).followedBy(start, after), isCarried }
}

/** Puts removed keyframes back. The carried one may have been changed since: it keeps that. */
export function restoreTrack(
  name: TextTrackName,
  track: Track,
  time: EditTime,
  length: EditLength,
  removed: Track,
  isCarried: boolean,
  duration: EditLength,
): Track {
  // Without a keyframe in it, the cut went through one word or scene, which just closes again.
  if (removed.size === 0) return moveFrom(track, time, time + length)
  const last = removed.timeAt(removed.size - 1)
  const carried = isCarried ? track.get(time) : undefined
  if (carried !== undefined) {
    return moveFrom(track.without(time), time, time + length, removed.with(last, carried))
  }
  // A scene start that isn't here any more moved elsewhere or was taken away on purpose; a word must come back.
  const returning = isCarried && name !== 'transcription' ? removed.without(last) : removed
  return insertIntoTrack(name, track, time, length, returning, true, duration)
}

export function insertIntoTrack(
  name: TextTrackName,
  track: Track,
  time: EditTime,
  length: EditLength,
  inserted: Track,
  movesKeyframeAtTime: boolean,
  duration: EditLength,
): Track {
  if (name !== 'transcription') {
    const [before, after] = track.splitAt(time, movesKeyframeAtTime ? 'after' : 'before')
    return before.followedBy(time, inserted).followedBy(time + length, after)
  }
  const splitWord = time < duration && !track.has(time) ? track.valueInForceAt(time) : undefined
  const moved = moveFrom(track, time, time + length, inserted)
  return splitWord === undefined ? moved : moved.with(time + length, splitWord)
}

function moveFrom(
  track: Track,
  time: EditTime,
  newTime: EditTime,
  between: Track = Keyframes.empty(),
): Track {
  const [before, after] = track.splitAt(time, 'after')
  return before.followedBy(time, between).followedBy(newTime, after)
}

/** All inside gives way to something new of another length; only a scene or paragraph that starts there stays. */
export function replaceInTrack(
  name: TextTrackName,
  track: Track,
  start: EditTime,
  end: EditTime,
  length: EditLength,
  duration: EditLength,
): Track {
  const [before, rest] = track.splitAt(start, 'after')
  const [removed, after] = rest.splitAt(end - start, 'after')
  if (name !== 'transcription') {
    const [first] = removed.splitAt(0, 'before')
    return before.followedBy(start, first).followedBy(start + length, after)
  }
  if (removed.size > 0) return before.followedBy(start + length, after)
  const without = before.followedBy(start, after)
  return insertIntoTrack(name, without, start, length, removed, true, duration - (end - start))
}
