import type { MediaSound } from './MediaLibrary'

/** Samples of one sound as a timeline has them, their gain running in a straight line. Between them there is silence. */
export interface HeardSamples<Sound = Pick<MediaSound, 'read'>> {
  /** On the timeline. */
  readonly start: number
  readonly count: number
  readonly sound: Sound
  /** Where they begin in the sound. */
  readonly offset: number
  readonly gain: number
  /** Added to the gain with every sample. */
  readonly gainStep: number
}

/** Fills the channels from a sample of the timeline on. Without `right`, `left` holds a mix of both channels. */
export function readHeard(
  heard: readonly HeardSamples[],
  first: number,
  left: Float32Array,
  right?: Float32Array,
): void {
  left.fill(0)
  right?.fill(0)
  for (const { start, count, sound, offset, gain, gainStep } of heard) {
    const from = Math.max(first, start)
    const to = Math.min(first + left.length, start + count)
    if (from >= to) continue
    const channels = [left, right].map(samples => samples?.subarray(from - first, to - first))
    sound.read(offset + from - start, channels[0]!, channels[1])
    for (const samples of channels) if (samples) amplify(samples, gain + gainStep * (from - start), gainStep)
  }
}

function amplify(samples: Float32Array, gain: number, gainStep: number): void {
  if (gain === 1 && gainStep === 0) return
  for (let index = 0; index < samples.length; index++) samples[index] *= gain + gainStep * index
}
