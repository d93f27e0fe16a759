import { Fft } from '../../Fft'
import type { Step, StepFormat } from '../SoundBlock'
import { meanSquare, SILENT_POWER } from './levels'

const STEPS_PER_FRAME = 3

/**
 * Turns frequencies down, frame by frame: `analyze` a step, fill in `gains`, then `synthesize` it. Both channels get
 * the same gains, so a voice keeps its place between them.
 */
export class Spectrum {
  readonly delay: number
  readonly hertzPerBin: number
  /** Of each bin, the mean of the channels' own: their sum would miss a voice that they hold the wrong way round. */
  readonly powers: Float64Array
  readonly gains: Float64Array
  private readonly stepLength: number
  private readonly fft: Fft
  private readonly window: Float64Array
  /** One transform serves both channels: the left is its real part, the right its imaginary part. */
  private readonly parts: [Float64Array, Float64Array]
  private readonly frames: Float32Array[]
  /** What is taken away is put together rather than what stays: where gains are 1, the sound is exactly as it came. */
  private readonly removed: Float64Array[]
  private stepsSinceSilence = 0

  constructor({ sampleRate, stepLength, channelCount }: StepFormat) {
    const length = STEPS_PER_FRAME * stepLength
    const size = 2 ** Math.ceil(Math.log2(length))
    this.delay = length - stepLength
    this.hertzPerBin = sampleRate / size
    this.powers = new Float64Array(size / 2 + 1)
    this.gains = new Float64Array(size / 2 + 1).fill(1)
    this.stepLength = stepLength
    this.fft = new Fft(size)
    this.window = Float64Array.from({ length }, (_, index) => Math.sin((Math.PI * (index + 0.5)) / length))
    this.parts = [new Float64Array(size), new Float64Array(size)]
    this.frames = Array.from({ length: channelCount }, () => new Float32Array(length))
    this.removed = Array.from({ length: channelCount }, () => new Float64Array(length))
  }

  /** Whether the frame reaches into digital silence, and so tells nothing about the recording. */
  get holdsSilence(): boolean {
    return this.stepsSinceSilence < STEPS_PER_FRAME
  }

  analyze(step: Step): void {
    const { window, powers, parts } = this
    const isSilent = step.every(samples => meanSquare(samples) < SILENT_POWER)
    this.stepsSinceSilence = isSilent ? 0 : this.stepsSinceSilence + 1
    for (const [channel, samples] of step.entries()) {
      this.frames[channel].copyWithin(0, this.stepLength).set(samples, this.delay)
    }
    for (const [channel, part] of parts.entries()) {
      const frame = this.frames[channel] ?? this.frames[0]
      for (let index = 0; index < window.length; index++) part[index] = frame[index] * window[index]
      part.fill(0, window.length)
    }
    const [real, imaginary] = parts
    this.fft.transform(real, imaginary)
    for (let bin = 0; bin < powers.length; bin++) {
      const mirror = bin === 0 ? 0 : real.length - bin
      const sum = real[bin] ** 2 + imaginary[bin] ** 2 + real[mirror] ** 2 + imaginary[mirror] ** 2
      powers[bin] = sum / 4
    }
  }

  synthesize(step: Step): void {
    const { window, gains, parts, stepLength } = this
    const [real, imaginary] = parts
    const size = real.length
    const scale = 2 / STEPS_PER_FRAME / size
    for (let bin = 0; bin < size; bin++) {
      const share = scale * (1 - gains[Math.min(bin, size - bin)])
      real[bin] *= share
      imaginary[bin] *= share
    }
    this.fft.transform(imaginary, real)
    for (const [channel, samples] of step.entries()) {
      const removed = this.removed[channel].copyWithin(0, stepLength).fill(0, this.delay)
      const part = parts[channel]
      const frame = this.frames[channel]
      for (let index = 0; index < window.length; index++) removed[index] += part[index] * window[index]
      for (let index = 0; index < stepLength; index++) samples[index] = frame[index] - removed[index]
    }
  }
}
