import type { Preview } from '../../../../engine/Fenra'
import type { EditTime } from '../../../../engine/times'

/** Plays without sound, until a test ends it. */
export class SilentPreview implements Partial<Preview> {
  plays: boolean | undefined
  currentTime = 0
  readonly played: unknown[][] = []
  peak = 0

  get isPlaying() {
    if (this.plays === undefined) throw new Error('Preview is not initialized')
    return this.plays
  }
  playRange(...range: number[]) {
    this.plays = true
    this.played.push(range)
  }
  playRangeLooped(...range: number[]) {
    this.playRange(...range)
    this.played.push(['looped'])
  }
  pause() {
    this.plays = false
  }
  seek(time: EditTime) {
    this.currentTime = time
  }
  getPeak() {
    return this.peak
  }
  setRenderScale() {}
  getCurrentFrame(_width: number, _height: number, buffer: Uint8Array) {
    buffer.set([1, 2, 3, 4, 5, 6, 7, 8])
    return true
  }
  onFrameChange() {
    return () => {}
  }
  dispose() {}
}
