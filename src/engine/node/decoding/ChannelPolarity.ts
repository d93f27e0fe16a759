/** A film's scenes may have been recorded differently, so each stretch is judged by itself. */
export const FRAMES_PER_STRETCH = 2 ** 15
/** Ambience is different on both sides, too. Only where far less than half would be left is a channel turned over. */
const CLEAR_LEAD = 4
/** Enough to compare two powers, and far quicker than looking at each frame. */
const FRAMES_PER_LOOK = 8
const SILENCE = 1e-9

/**
 * With two wires swapped, one channel is the other upside down: in a mix they cancel each other out, and a voice is
 * gone. Tells which way up the right channel belongs into it.
 */
export class ChannelPolarity {
  private readonly signs: (1 | -1)[] = []
  private frameCount = 0
  private sum = 0
  private difference = 0

  /** Takes interleaved samples of both channels, in order. `scale` brings them to ±1. */
  add(samples: Float32Array | Int16Array, scale: number): void {
    const frames = samples.length / 2
    for (let start = 0; start < frames; ) {
      const end = Math.min(frames, start + FRAMES_PER_STRETCH - (this.frameCount % FRAMES_PER_STRETCH))
      this.compare(samples, start, end, scale)
      this.frameCount += end - start
      start = end
      if (this.frameCount % FRAMES_PER_STRETCH > 0) continue
      this.signs.push(this.judge())
      this.sum = this.difference = 0
    }
  }

  /** 1, or -1 for upside down. Of a stretch that hasn't been heard to its end, it is a guess. */
  signIn(stretch: number): 1 | -1 {
    return this.signs[stretch] ?? this.judge()
  }

  private compare(samples: Float32Array | Int16Array, start: number, end: number, scale: number): void {
    let sum = 0
    let difference = 0
    for (let index = 2 * start; index < 2 * end; index += 2 * FRAMES_PER_LOOK) {
      const left = samples[index]
      const right = samples[index + 1]
      sum += (left + right) * (left + right)
      difference += (left - right) * (left - right)
    }
    this.sum += sum * scale * scale
    this.difference += difference * scale * scale
  }

  private judge(): 1 | -1 {
    const last = this.signs.at(-1) ?? 1
    if (this.sum + this.difference < SILENCE) return last
    if (this.difference > CLEAR_LEAD * this.sum) return -1
    return this.sum > this.difference ? 1 : last
  }
}
