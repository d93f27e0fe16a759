/*
 * Presents keyframes with text values as a track, through one function that fetches the current
 * keyframes and one that stores changed ones. An edit fetches, derives and stores; nothing is kept
 * here, so each call works on the latest state. `readChanges` compares with an earlier reading, so
 * that a caller needs to take over just the part that differs.
 */
import type { KeyframeTrack, TextKeyframe, TrackReading } from '../Fenra'
import type { Keyframes } from './Keyframes'
import { keyframeTime, wholeTime } from './times'

/**
 * Carries the keyframes that a reading was made from, for the next comparison. `since` must
 * therefore be an object that `readChanges` returned.
 */
interface Reading extends TrackReading {
  readonly keyframes: Keyframes<string>
}

/** One of a project's three tracks as the application sees it. */
export class TextTrack implements KeyframeTrack {
  private readonly read: () => Keyframes<string>
  private readonly write: (keyframes: Keyframes<string>) => void

  constructor(read: () => Keyframes<string>, write: (keyframes: Keyframes<string>) => void) {
    this.read = read
    this.write = write
  }

  addKeyframeAtTime(time: number, value: string): void {
    this.write(this.read().with(keyframeTime(time), value))
  }

  modifyKeyframeAtTime(time: number, value: string): void {
    this.addKeyframeAtTime(time, value)
  }

  removeKeyframeAtTime(time: number): void {
    this.write(this.read().without(wholeTime(time)))
  }

  hasKeyframeAtTime(time: number): boolean {
    return this.read().has(wholeTime(time))
  }

  allData(): TextKeyframe[] {
    return listKeyframes(this.read())
  }

  readChanges(since?: TrackReading): TrackReading {
    const keyframes = this.read()
    const shared = since ? keyframes.countShared((since as Reading).keyframes) : [0, 0]
    // One shared keyframe on each side is listed again. Of 10 keyframes with 4 and 5 shared, 3 and
    // 4 count as the same and the 3 between are listed.
    const [sameAtStart, sameAtEnd] = shared.map(count => Math.max(0, count - 1))
    const changed = listKeyframes(keyframes.slice(sameAtStart, keyframes.size - sameAtStart - sameAtEnd))
    const reading: Reading = { sameAtStart, changed, sameAtEnd, keyframes }
    return reading
  }

  keyframeTimes(): number[] {
    return this.read().times()
  }

  currentKeyframeTime(time: number): number | null {
    return this.timeAt(this.read().indexInForceAt(wholeTime(time)))
  }

  nextKeyframeTime(time: number): number | null {
    return this.timeAt(this.read().indexInForceAt(wholeTime(time)) + 1)
  }

  valueAtTime(time: number): string {
    return this.read().valueInForceAt(wholeTime(time)) ?? ''
  }

  numKeyframes(): number {
    return this.read().size
  }

  /**
   * Gives null for an index past either end, so callers can look one further without a check.
   */
  private timeAt(index: number): number | null {
    const keyframes = this.read()
    return index < 0 || index >= keyframes.size ? null : keyframes.timeAt(index)
  }
}

function listKeyframes(keyframes: Keyframes<string>): TextKeyframe[] {
  const list: TextKeyframe[] = []
  keyframes.forEach((time, value) => {
    list.push({ time, value })
  })
  return list
}
