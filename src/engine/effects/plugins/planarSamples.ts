import type { Step } from '../SoundBlock'

/** A step as it crosses to a plug-in and back: each channel after the other. */
export function joinChannels(step: Step): Float32Array<ArrayBuffer> {
  const samples = new Float32Array(step.length * step[0].length)
  for (const [index, channel] of step.entries()) samples.set(channel, index * channel.length)
  return samples
}

export function splitChannels(samples: Float32Array, step: Step): void {
  for (const [index, channel] of step.entries()) {
    channel.set(samples.subarray(index * channel.length, (index + 1) * channel.length))
  }
}
