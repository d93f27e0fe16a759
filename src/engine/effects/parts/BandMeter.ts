import type { Step, StepFormat } from '../SoundBlock'
import { Filter, type FilterShape } from './Filter'
import { meanSquare } from './levels'

/** Measures each step behind filters. It hears the mean of the channels, so a mono export is treated like stereo. */
export class BandMeter {
  /** The last step as the filters left it. */
  readonly samples: Float32Array
  private readonly mono: Step
  private readonly filters: Filter[]

  constructor(format: StepFormat, ...shapes: FilterShape[]) {
    this.samples = new Float32Array(format.stepLength)
    this.mono = [this.samples]
    this.filters = shapes.map(shape => new Filter({ ...format, channelCount: 1 }, shape))
  }

  /** Gives the mean square. */
  measure([left, right = left]: Step): number {
    const { samples } = this
    for (let index = 0; index < samples.length; index++) samples[index] = (left[index] + right[index]) / 2
    for (const filter of this.filters) filter.process(this.mono)
    return meanSquare(samples)
  }
}
