import type { Step, StepFormat } from '../SoundBlock'

/** Holds sound back by a number of samples. */
export class Delay {
  private readonly length: number
  private readonly lines: Float32Array[]
  private readonly oldest: Step

  constructor(length: number, { channelCount, stepLength }: StepFormat) {
    this.length = length
    this.lines = Array.from({ length: channelCount }, () => new Float32Array(length + stepLength))
    this.oldest = this.lines.map(line => line.subarray(0, stepLength))
  }

  /** Gives the step that is due, which holds until the next call. */
  push(step: Step): Step {
    for (const [channel, samples] of step.entries()) {
      this.lines[channel].copyWithin(0, samples.length).set(samples, this.length)
    }
    return this.oldest
  }

  process(step: Step): void {
    for (const [channel, samples] of this.push(step).entries()) step[channel].set(samples)
  }
}
